#pragma once

template <class T>
struct CPos3D_T {  // a position or displacement in space
    T x{}, y{}, z{};
};
struct CTransf3D {
    double rotation[3][3];
    double translation[3];
};
