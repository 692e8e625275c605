local mesh = Stage.Mesh.New()
mesh.Vertices = { Vector3.New(0, 0, 0), Vector3.New(0, 1, 0), Vector3.New(1, 1, 0), Vector3.New(1, 0, 0) }
mesh.Uv3 = { Vector4.New(0, 0, 0, 1), Vector4.New(0, 1, 0, 1), Vector4.New(1, 1, 0, 1), Vector4.New(1, 0, 0, 1) }
mesh:SetUv(3, { Vector2.New(0.5, 0), Vector2.New(0, 0), Vector2.New(0, 0), Vector2.New(0, 0) })
assert(mesh.Uv3[2].x == 1 and mesh.Uv4[0].x == 0.5)

mesh:SetIndices({ 0, 1, 2, 3 }, Stage.MeshTopology.Quads, 0)
assert(#mesh:GetTriangles(0) == 6 and mesh:GetTopology(0) == Stage.MeshTopology.Triangles)
mesh:SetIndices({ 7, 0, 1 }, Stage.MeshTopology.Lines, 1, 2, 1, 2)
assert(mesh:GetIndices(1)[0] == 2 and mesh:GetIndices(1)[1] == 3 and mesh:GetTopology(1) == Stage.MeshTopology.Lines)
assert(#mesh:GetTriangles(1) == 0, "lines are no triangles")
assert(not pcall(mesh.SetIndices, mesh, { 4 }, Stage.MeshTopology.Points, 2))

local still, up = Vector3.New(0, 0, 0), Vector3.New(0, 3, 0)
mesh:AddBlendShapeFrame("Lift", 40, { up, still, still, still }, { still, still, still, still })
mesh:AddBlendShapeFrame("Lift", 100, { still, still, still, up }, { still, still, still, still })
assert(mesh.BlendShapeCount == 1 and mesh:GetBlendShapeFrameCount(0) == 2)
local frame = mesh:GetBlendShapeFrame(0, 0)
assert(frame.Weight == 40 and frame.Vertices[0].y == 3)
