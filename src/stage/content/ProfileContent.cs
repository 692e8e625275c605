/*
 * Makes a VolumeProfile from a record whose field names are effect classes and whose values are
 * records of settings. Make starts from a copy of the profile under "Base", or from an empty one,
 * then adds each effect and hands its settings to ValueReader. An unknown effect, an unknown
 * setting or a value of the wrong form ends the whole load with a ContentException that carries
 * the line.
 */
using Stage.Graphics;

namespace Stage.Content;

/// <summary>
/// Builds a volume profile from screen effects named by class. Each authored setting becomes an override.
/// </summary>
public static class ProfileContent
{
    /// <summary>Names another profile, whose effects this one begins with.</summary>
    private const string BaseField = "Base";

    public static VolumeProfile Make(ContentRecord fields, IReferences references)
    {
        VolumeProfile? inherited = fields.Find(BaseField) is { } path
            ? ValueReader.Read(path, typeof(VolumeProfile), references) as VolumeProfile
            : null;
        // The copy keeps the effects added below out of the inherited profile, which others may
        // use.
        VolumeProfile profile = inherited != null ? inherited.Copy() : new();
        foreach (var (name, settings) in fields.Where(field => field.Name != BaseField))
        {
            Type? type = ContentTypes.Find(name);
            if (type?.IsAssignableTo(typeof(VolumeComponent)) != true || type.IsAbstract)
                throw new ContentException($"There is no screen effect \"{name}\".", settings.Line);
            if (settings.Data is not ContentRecord values)
                throw new ContentException($"\"{name}\" has its settings in a record.", settings.Line);
            VolumeComponent component = profile.Add(type);
            // An effect is on unless its own settings say otherwise, so this comes before they are
            // read.
            component.Active = true;
            foreach (var (setting, value) in values)
                if (setting == nameof(VolumeComponent.Active))
                    component.Active = (bool)ValueReader.Read(value, typeof(bool), references)!;
                else if (component.Find(setting) is { } parameter)
                    parameter.OverrideBoxed(ValueReader.Read(value, parameter.ValueType, references));
                else
                    throw new ContentException($"{name} has no setting \"{setting}\".", value.Line);
        }
        return profile;
    }
}
