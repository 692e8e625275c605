local heights = { Cube = 0.5, Sphere = 0.5, Capsule = 1, Cylinder = 1, Plane = 0 }
for name, height in pairs(heights) do
    local made = Stage.SceneObject.CreateShape(Stage.SceneShape[name])
    local found, hit = Stage.Physics.Raycast(Vector3.New(0.1, 5, 0.1), Vector3.New(0, -1, 0), nil, 20)
    assert(found and hit.Node == made.Node and math.abs(hit.Point.y - height) < 0.03, name)
    assert(math.abs(made:GetComponent(typeof(Stage.MeshRenderer)).Bounds.Max.y - height) < 0.01, name)
    Stage.StageObject.DestroyNow(made)
end
