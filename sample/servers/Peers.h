#pragma once
// All users of this machine can reach its loopback address. The local servers only answer the player's own programs:
//
//     if (IsOfThisUser(connection.native_handle())) Serve(std::move(connection));
bool IsOfThisUser(int connection); // whether the program at its other end runs as the same user, or as root
