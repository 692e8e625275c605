// Reading the camera's depth texture.
uniform vec4 _DepthRange; // the near plane, the far plane, and 1 for an orthographic camera

// The distance along the view for a value of the depth buffer.
float EyeDepth(float stored)
{
    float near = _DepthRange.x, far = _DepthRange.y;
    return _DepthRange.z > 0.5 ? mix(near, far, stored) : near * far / mix(far, near, stored);
}
