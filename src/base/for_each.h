// FOR_EACH(macro, context, a, b, ...) expands to macro(context, a) macro(context, b) ... for up to 250 arguments. Classes use
// it to list their fields only once.
//
// A macro cannot call itself while it is being expanded. FOR_EACH_NEXT therefore handles one argument and ends in a call that is
// only expanded when the preprocessor scans the result again. FOR_EACH_R1 to R4 make it do that often enough.
#pragma once

#define FOR_EACH(macro, context, ...) __VA_OPT__(FOR_EACH_ROUNDS(FOR_EACH_NEXT(macro, context, __VA_ARGS__)))
#define FOR_EACH_NEXT(macro, context, first, ...) \
    macro(context, first) __VA_OPT__(FOR_EACH_AGAIN FOR_EACH_PARENS(macro, context, __VA_ARGS__))
#define FOR_EACH_AGAIN() FOR_EACH_NEXT
#define FOR_EACH_PARENS ()
#define FOR_EACH_ROUNDS(...) FOR_EACH_R4(FOR_EACH_R4(FOR_EACH_R4(FOR_EACH_R4(__VA_ARGS__))))
#define FOR_EACH_R4(...) FOR_EACH_R3(FOR_EACH_R3(FOR_EACH_R3(FOR_EACH_R3(__VA_ARGS__))))
#define FOR_EACH_R3(...) FOR_EACH_R2(FOR_EACH_R2(FOR_EACH_R2(FOR_EACH_R2(__VA_ARGS__))))
#define FOR_EACH_R2(...) FOR_EACH_R1(FOR_EACH_R1(FOR_EACH_R1(FOR_EACH_R1(__VA_ARGS__))))
#define FOR_EACH_R1(...) __VA_ARGS__
