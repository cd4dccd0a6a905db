#pragma once

#include <algorithm>

/// Sorts a short list by `key`; equal items keep their order. With this standard library and compiler,
/// `std::stable_sort` warns of its own insides.
template<typename List, typename Key>
void stableSort(List &list, Key key)
{
    for (auto next = list.begin(); next != list.end(); ++next)
        std::rotate(std::ranges::upper_bound(list.begin(), next, key(*next), {}, key), next, next + 1);
}
