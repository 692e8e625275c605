/*
 * The enum overloads turn a key into its member name and the string overloads pass it to the
 * shared VQ_EventSystem, so this class stores no commands itself.
 */
using VQEngine.Engine.Event.System;

namespace VQEngine.Engine.Event.Command;

/// <summary>Registers the client's own commands as handlers of the messages of their names.</summary>
public class VQ_CommandManager : VQ_SingletonSceneObject<VQ_CommandManager>
{
    public static void InitCommand()
    {
        InitCommand(VQ_EvnetTypeE.LogCustomEventDot, new VQ_Command_LogCustomEventDot());
        InitCommand(VQ_EvnetTypeE.Text_i18n, new VQ_Command_Text_i18n());
        InitCommand(VQ_EvnetTypeE.SetDefaultFont, new VQ_Command_SetDefaultFont());
    }

    /// <summary>
    /// The member's spelling is the message name: LogCustomEventDot registers under
    /// "LogCustomEventDot", so renaming a member changes the key.
    /// </summary>
    public static void InitCommand(VQ_EvnetTypeE key, IEvent e) => InitCommand(key.ToString(), e);

    public static void InitCommand(string key, IEvent e) => VQ_EventSystem.GetInstance().AddEvent(key, e);

    public static IEvent? GetCommand(VQ_EvnetTypeE key) => GetCommand(key.ToString());

    public static IEvent? GetCommand(string key) => VQ_EventSystem.GetInstance().GetEvent(key);

    /// <summary>
    /// A handler that is not a T gives null, not an exception, so null does not prove the key is
    /// unregistered.
    /// </summary>
    public static T? GetCommand<T>(VQ_EvnetTypeE key)
        where T : class, IEvent => GetCommand(key) as T;
}
