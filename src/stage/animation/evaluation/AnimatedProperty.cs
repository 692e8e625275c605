using System.Collections.Concurrent;
using System.Linq.Expressions;
using System.Reflection;
using Stage.Content;

namespace Stage.Animation;

/// <summary>
/// Reads and writes one number of an object without boxing: an authored float, int or bool (also inside structs, as in
/// "Color.A"), the weight of a blend shape, or an object's active flag.
/// </summary>
internal sealed record AnimatedProperty(Func<StageObject, float> Get, Action<StageObject, float> Set)
{
    private static readonly AnimatedProperty Active = new(
        target => ((SceneObject)target).ActiveSelf ? 1f : 0f,
        (target, value) => ((SceneObject)target).SetActive(value > 0.5f)
    );

    [PerProcess]
    private static readonly ConcurrentDictionary<(Type, string), AnimatedProperty?> Cache = new();

    /// <summary>Resolves "Class.Member" on an object. Returns null if it has no such component or member.</summary>
    public static (StageObject Target, AnimatedProperty Property)? Find(SceneObject owner, string property)
    {
        if (property.Split('.', 2) is not [var className, var member])
            return null;
        StageObject? target = className == nameof(SceneObject) ? owner : owner.GetComponent(className);
        if (target == null)
            return null;
        AnimatedProperty? found = BlendShape(target, member) ?? Of(target.GetType(), member);
        return found is null ? null : (target, found);
    }

    /// <summary>Returns null if the class has no such member that can be animated.</summary>
    public static AnimatedProperty? Of(Type type, string member) =>
        type == typeof(SceneObject) && member == nameof(Active)
            ? Active
            : Cache.GetOrAdd((type, member), static key => Compile(key.Item1, key.Item2));

    private static AnimatedProperty? BlendShape(StageObject target, string name)
    {
        if (target is not SkinnedRenderer renderer || renderer.SharedMesh == null)
            return null;
        int shape = renderer.SharedMesh.GetBlendShapeIndex(name);
        return shape < 0
            ? null
            : new(_ => renderer.GetBlendShapeWeight(shape), (_, weight) => renderer.SetBlendShapeWeight(shape, weight));
    }

    private static AnimatedProperty? Compile(Type type, string path)
    {
        ParameterExpression target = Expression.Parameter(typeof(StageObject));
        ParameterExpression number = Expression.Parameter(typeof(float));
        Expression owner = Expression.Convert(target, type);
        Expression read = owner;
        List<MemberInfo> members = [];
        foreach (string name in path.Split('.'))
        {
            bool canDescend = members.Count == 0 || AuthoredMember.IsRecord(read.Type);
            if (!canDescend || AuthoredType.Of(read.Type).Find(name) is not { } member)
                return null;
            members.Add(member.Member);
            read = Expression.MakeMemberAccess(read, member.Member);
        }
        Expression value = number;
        if (read.Type == typeof(bool))
        {
            read = Expression.Condition(read, Expression.Constant(1f), Expression.Constant(0f));
            value = Expression.GreaterThan(number, Expression.Constant(0.5f));
        }
        else if (read.Type == typeof(int))
        {
            read = Expression.Convert(read, typeof(float));
            value = Expression.Convert(Expression.Call(typeof(MathF), nameof(MathF.Round), null, number), typeof(int));
        }
        else if (read.Type != typeof(float))
            return null;
        return new(
            Expression.Lambda<Func<StageObject, float>>(read, target).Compile(),
            Expression.Lambda<Action<StageObject, float>>(Assign(owner, [.. members], value), target, number).Compile()
        );
    }

    /// <summary>A struct on the way is read, changed and written back, so that its owner's setter runs.</summary>
    private static Expression Assign(Expression owner, MemberInfo[] members, Expression value)
    {
        Expression member = Expression.MakeMemberAccess(owner, members[0]);
        if (members.Length == 1)
            return Expression.Assign(member, value);
        ParameterExpression copy = Expression.Variable(member.Type);
        return Expression.Block(
            [copy],
            Expression.Assign(copy, member),
            Assign(copy, members[1..], value),
            Expression.Assign(member, copy)
        );
    }
}
