#pragma once

#include <memory>
#include <utility>

/// Optional value for large data that few objects have. Uses little memory when empty. Copies share the data.
template <typename Value>
class Rare {
public:
    Rare() = default;
    Rare(Value value) : value_(std::make_shared<const Value>(std::move(value))) {}  // NOLINT: like std::optional

    explicit operator bool() const { return value_ != nullptr; }
    const Value& operator*() const { return *value_; }
    const Value* operator->() const { return value_.get(); }
    void reset() { value_.reset(); }

    bool operator==(const Rare& other) const {
        return value_ == other.value_ || (value_ && other.value_ && *value_ == *other.value_);
    }

private:
    std::shared_ptr<const Value> value_;
};
