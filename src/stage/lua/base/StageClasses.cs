/*
 * Registers the module for stage objects, with the members that their base class offers to
 * scripts, and the class of a routine. Handlers read the object at position 1 and pass the work on
 * to StageObject's static methods or properties. Arguments that a script may leave out go through
 * Optional, which supplies the type's default.
 */
using Stage;
using static LuaRuntime.Script;

namespace LuaRuntime;

/// <summary>What all stage objects share, and the handle of a routine.</summary>
internal static class StageClasses
{
    public static void Register(ScriptRegistry r)
    {
        r.BeginModule(nameof(Stage));
        r.Class(
            typeof(StageObject),
            () =>
            {
                r.Variable(
                    "Name",
                    s => Give(s, Self<StageObject>(s, "Name").Name),
                    s => Done(() => Self<StageObject>(s, "Name").Name = Check<string>(s, 2))
                );
                r.ReadOnly<StageObject>("InstanceId", self => self.InstanceId);
                // The == operator of StageObject decides what counts as nil here, so a plain null
                // test could answer differently.
                r.Function("IsNil", s => Give(s, Check<StageObject?>(s, 1) == null));
                // Without a second argument the delay is 0.
                r.Function(
                    "Destroy",
                    s => Done(() => StageObject.Destroy(Check<StageObject?>(s, 1), Optional<float>(s, 2)))
                );
                r.Function("DestroyNow", s => Done(() => StageObject.DestroyNow(Check<StageObject?>(s, 1))));
                r.Command<StageObject>("KeepAcrossScenes", (_, self) => StageObject.KeepAcrossScenes(self));
                r.Method<StageObject>("Instantiate", Instantiate);
                // The wanted type is known only at run time and cannot be a type argument, so all
                // components are fetched and then filtered. The result is a Component[] whatever
                // type was asked for.
                r.Function(
                    "FindAll",
                    s =>
                        Give(
                            s,
                            StageObject
                                .FindAll<Component>(Optional<bool>(s, 2))
                                .Where(Need<Type>(s, 1).IsInstanceOfType)
                                .ToArray()
                        )
                );
            }
        );
        r.Class(typeof(Routine), () => r.ReadOnly<Routine>("IsDone", routine => routine.IsDone));
        r.EndModule();
    }

    /// <summary>
    /// The arguments after the original are optional: a parent and whether to keep the world placement, or a position,
    /// a rotation and a parent.
    /// </summary>
    private static StageObject Instantiate(nint s, StageObject original) =>
        Is<Vector3>(s, 2)
            ? StageObject.Instantiate(
                original,
                Check<Vector3>(s, 2),
                Check<Quaternion>(s, 3),
                Optional<SceneNode>(s, 4)
            )
            : StageObject.Instantiate(original, Optional<SceneNode>(s, 2), Optional<bool>(s, 3));

    /// <summary>
    /// Only an argument beyond the end of the stack gets the default: with one argument, position 2
    /// gives 0 for float, false for bool and null for a class. A nil that is passed explicitly
    /// still goes to Check.
    /// </summary>
    private static T? Optional<T>(nint stack, int position) =>
        Count(stack) < position ? default : Check<T>(stack, position);
}
