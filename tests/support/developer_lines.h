#pragma once

#include <string>
#include <vector>

/// Hears what developers are told as long as it lives. From then on the standard error stream stays quiet.
class DeveloperLines {
public:
    DeveloperLines();
    ~DeveloperLines();
    DeveloperLines(const DeveloperLines&) = delete;
    DeveloperLines& operator=(const DeveloperLines&) = delete;

    /// What was told since the last call, in UTF-8.
    std::string Take();
    /// Only the errors, without the word that marks them.
    std::string TakeErrors();

private:
    std::vector<std::string> told_{};
};
