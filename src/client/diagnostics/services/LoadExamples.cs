using Stage.Scenes;

/// <summary>Lets a control of an example menu switch the scene.</summary>
public class LoadExamples : ScriptComponent
{
    public void LoadExample(string level) => SceneManager.LoadScene(level);
}
