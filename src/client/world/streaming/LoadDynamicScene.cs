using System.Globalization;
using System.Xml;
using VQ.AB;
using VQ.Manager;

/// <summary>Builds a group of objects below its own from an XML description.</summary>
public class LoadDynamicScene : ScriptComponent
{
    /// <summary>
    /// An object that omits its position, rotation or scale takes that of the object before it; all start at zero.
    /// </summary>
    /// <exception cref="FormatException">An object is malformed. The objects before it have been built.</exception>
    public void DynamicLoading(string xmlfile)
    {
        TextAsset? text = VQ_ResourceManager.LoadAsset<TextAsset>(xmlfile);
        if (text == null)
            return;
        XmlDocument document = new();
        document.LoadXml(text.Text);
        if (document.DocumentElement is not { Name: "Scene" } root)
            return;
        Vector3 position = Vector3.Zero;
        Vector3 rotation = Vector3.Zero;
        Vector3 scale = Vector3.Zero;
        foreach (XmlElement described in root.GetElementsByTagName("SceneObject"))
        {
            foreach (XmlNode child in described.ChildNodes)
                if (child.Name == "Transform")
                    position = ReadVector(child);
                else if (child.Name == "Rotation")
                    rotation = ReadVector(child);
                else
                    scale = ReadVector(child);
            Build(described.GetAttribute("AssetName"), position, rotation, scale);
        }
    }

    private void Build(string assetName, Vector3 position, Vector3 rotation, Vector3 scale)
    {
        SceneObject? built = VQ_SceneObject_AB.CreateInstantiateLua(assetName, position, Quaternion.Euler(rotation));
        if (built == null)
            return;
        built.Node.LocalScale = scale;
        built.Node.SetParent(Node);
    }

    private static Vector3 ReadVector(XmlNode node)
    {
        if (node is not XmlElement element)
            throw new FormatException($"A scene object may contain only elements, not {node.Name}.");
        return new(Read("x"), Read("y"), Read("z"));

        float Read(string axis) => float.Parse(element.GetAttribute(axis), CultureInfo.InvariantCulture);
    }
}
