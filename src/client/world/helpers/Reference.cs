/// <summary>Refers to the sand storm's assets, so that they are packed and loaded with the scene.</summary>
public class Reference : ScriptComponent
{
    public Shader? SandStorm;
    public Texture? SandNeeds;
}
