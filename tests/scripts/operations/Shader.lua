Stage.Shader.SetGlobalFloatArray("_Heights", { 1, 2.5, 4 })
Stage.Shader.SetGlobalMatrixArray("_Places", { Stage.SceneObject.New("Place").Node.LocalToWorld })
local heights = Stage.Shader.GetGlobalFloatArray("_Heights")
assert(#heights == 3 and heights[1] == 2.5 and #Stage.Shader.GetGlobalMatrixArray("_Places") == 1)

local shader, found = Stage.Shader.Find("Stage/Unlit"), {}
local properties = shader:GetProperties()
for i = 0, #properties - 1 do
    found[properties[i].Name] = properties[i].Kind
end
assert(found._Color == Stage.ShaderPropertyKind.Color and found._MainTex == Stage.ShaderPropertyKind.Texture)
shader:WarmUp()
shader:WarmUp({ "UI_SIMULATE_GAMMA" })
