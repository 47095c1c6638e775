// TlsIdentity: what the server needs for encrypted connections (TLS), which are a key, and a certificate by which the games recognise this server.
#pragma once

#include <memory>
#include <string>
#include <utility>

class TlsIdentity {
public:
    explicit TlsIdentity(std::string file) : file_(std::move(file)) {}
    // Returns what OpenSSL needs for a new connection. The first call takes several milliseconds: it reads key and certificate from the file,
    // or creates them there. Throws std::runtime_error if that fails.
    struct ssl_ctx_st *load();

private:
    std::string file_;
    std::shared_ptr<struct ssl_ctx_st> context_;
};
