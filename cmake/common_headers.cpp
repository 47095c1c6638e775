// Nothing of its own: the precompiled common_headers.h belongs to a target, and a target has a source.
