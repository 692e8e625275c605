using System.Collections;
using Stage.Navigation;
using Stage.Scenes;

namespace SkillEditor;

// Steps through the scenes in which the action is tried.
public partial class ActionPreview
{
    /// <summary>The pair stands on the walkable point nearest to this one.</summary>
    private static readonly Vector3 MiddleOfMap = new(205f, 0f, 205f);

    /// <summary>The build indices of the preview scenes.</summary>
    public int[] sceneIndexs = [10, 14, 15, 23, 26, 31];

    private int currentScene;
    private SceneObject? commCamera;

    public bool loadingScene { get; private set; }

    public void LoadNextScene() => LoadScene(currentScene + 1);

    public void LoadBeforeScene() => LoadScene(currentScene > 0 ? currentScene - 1 : sceneIndexs.Length - 1);

    private void LoadScene(int step)
    {
        if (sceneIndexs.Length == 0)
            return;
        currentScene = step;
        int buildIndex = sceneIndexs[step % sceneIndexs.Length];
        loadingScene = (uint)buildIndex < SceneManager.PackagedSceneCount;
        if (!loadingScene)
        {
            DebugLog.Error($"The content has no scene number {buildIndex}.");
            return;
        }
        SceneManager.LoadSceneAsync(buildIndex);
        StopAllRoutines(); // An earlier load would otherwise spawn a second attacker.
        StartRoutine(MoveIntoScene());
    }

    private IEnumerator MoveIntoScene()
    {
        Destroy(attackHero);
        Destroy(hitHero);
        yield return null;
        yield return new WaitForSeconds(2f);
        Vector3 place = NavMesh.SamplePosition(MiddleOfMap, out NavHit hit, 1000f, 1) ? hit.Position : MiddleOfMap;
        yield return null;
        Node.Position = place;
        yield return null;
        loadingScene = false;
        SetUp();
        yield return null;
        HookUpCamera();
    }

    /// <summary>Takes the scene's "CommCamera" in place of the preview's own child camera.</summary>
    private void HookUpCamera()
    {
        DestroyNow(commCamera); // The searches below must not find it.
        Camera? own = GetComponentsInChildren<Camera>(true).FirstOrDefault(camera => camera.Node != Node);
        commCamera = SceneObject.Find("CommCamera");
        if (own != null)
            own.Owner.SetActive(commCamera == null);
        if (commCamera == null)
            return;
        commCamera.AddComponent<CameraRotatPreview>();
        if (own != null)
            commCamera.Node.SetPositionAndRotation(own.Node.Position, own.Node.Rotation);
        commCamera.Node.SetParent(Node);
    }
}
