/*
 * Copies the authored members of components and records, and replaces references through the
 * CopyMap that the caller passes along. Copy runs one compiled delegate per runtime class; its
 * steps assign plain members directly and send others through Of<T>, which picks a copy function
 * once per declared type. Arrays, lists and records come back to Of<T> or its boxed counterpart
 * for what they hold, so nested values are copied too. Records start with reflection and change to
 * a compiled delegate once they are copied often.
 */
using System.Collections.Concurrent;
using System.Linq.Expressions;
using System.Reflection;
using System.Runtime.CompilerServices;
using Stage.Events;

namespace Stage.Content;

/// <summary>
/// Copies the authored fields between two objects of one class, with a delegate that is compiled once for each class.
/// </summary>
internal static class FieldCopier
{
    [PerProcess]
    private static readonly ConcurrentDictionary<Type, Lazy<Action<object, object, CopyMap>>> Compiled = new();
    private static readonly MethodInfo CopyMethod = Own(nameof(Copy));
    private static readonly MethodInfo DifferMethod = Own(nameof(Differ));
    private static readonly MethodInfo FailedMethod = Own(nameof(Failed));

    /// <summary>
    /// Looks only at non-public methods, so the name Copy finds the private generic one; with the
    /// public overload included, the lookup would be ambiguous.
    /// </summary>
    private static MethodInfo Own(string name) =>
        typeof(FieldCopier).GetMethod(name, BindingFlags.Static | BindingFlags.NonPublic)!;

    /// <summary>
    /// The original's class selects the delegate, and the copy must fit that class or the cast
    /// inside fails. The first call for a class waits for its compilation, which Lazy runs only
    /// once even if threads race.
    /// </summary>
    public static void Copy(object from, object to, CopyMap map) =>
        Compiled.GetOrAdd(from.GetType(), Uncompiled).Value(from, to, map);

    /// <summary>Compiles the delegate for a class on another thread, unless that has been done.</summary>
    public static void Prepare(Type type)
    {
        // Only the first call starts a task: any more would block their threads until the first has finished.
        if (!Compiled.ContainsKey(type) && Compiled.TryAdd(type, Uncompiled(type)))
            Task.Run(() => Compiled[type].Value);
    }

    /// <summary>Returns the delegate for a class, or null while another thread still compiles it.</summary>
    private static Action<object, object, CopyMap>? Ready(Type type)
    {
        Prepare(type);
        // While the compilation runs, or if it threw, IsValueCreated is false and the caller goes
        // on by reflection instead of blocking.
        return Compiled[type] is { IsValueCreated: true } compiled ? compiled.Value : null;
    }

    private static Lazy<Action<object, object, CopyMap>> Uncompiled(Type type) => new(() => Compile(type));

    private static Action<object, object, CopyMap> Compile(Type type)
    {
        ParameterExpression from = Expression.Parameter(typeof(object));
        ParameterExpression to = Expression.Parameter(typeof(object));
        ParameterExpression map = Expression.Parameter(typeof(CopyMap));
        ParameterExpression source = Expression.Variable(type);
        ParameterExpression target = Expression.Variable(type);
        List<Expression> steps =
        [
            Expression.Assign(source, Expression.Convert(from, type)),
            Expression.Assign(target, Expression.Convert(to, type)),
        ];
        foreach (AuthoredMember member in AuthoredType.Of(type).Members)
            steps.Add(CopyMember(member, source, target, map));
        return Expression
            .Lambda<Action<object, object, CopyMap>>(Expression.Block([source, target], steps), from, to, map)
            .Compile();
    }

    /// <summary>
    /// An event is copied into the target's own event object, a plain member is assigned, and any
    /// other goes through Copy&lt;T&gt; first. An exception from a member without setter code ends
    /// the whole delegate.
    /// </summary>
    private static Expression CopyMember(AuthoredMember member, Expression source, Expression target, Expression map)
    {
        Expression left = Access(target, member);
        Expression right = Access(source, member);
        if (AuthoredMember.IsEvent(member.Type))
            return Expression.Call(Own(nameof(CopyEvent)), right, left, map);
        if (!IsPlain(member.Type))
            right = Expression.Call(CopyMethod.MakeGenericMethod(member.Type), right, map);
        if (!member.HasSetterCode)
            return Expression.Assign(left, right);
        // A custom setter runs only if the value differs, and its exception does not stop the other fields.
        ParameterExpression value = Expression.Variable(member.Type);
        ParameterExpression error = Expression.Variable(typeof(Exception));
        // The variable lets the source be read and copied once, though the result is both compared
        // and assigned. The block lies inside the try, so a throwing getter or copy is logged too.
        Expression set = Expression.Block(
            [value],
            Expression.Assign(value, right),
            Expression.IfThen(
                Expression.Call(DifferMethod.MakeGenericMethod(member.Type), value, left),
                Expression.Assign(left, value)
            )
        );
        return Expression.TryCatch(
            set,
            Expression.Catch(error, Expression.Call(FailedMethod, error, Expression.Constant(member)))
        );
    }

    private static MemberExpression Access(Expression of, AuthoredMember member) =>
        member.Member is FieldInfo field
            ? Expression.Field(of, field)
            : Expression.Property(of, (PropertyInfo)member.Member);

    /// <summary>
    /// Uses the type's default equality: 3 over 3 skips the setter, while a freshly copied array is
    /// a new reference and runs it.
    /// </summary>
    private static bool Differ<T>(T a, T b) => !EqualityComparer<T>.Default.Equals(a, b);

    private static void Failed(Exception error, AuthoredMember member) =>
        DebugLog.Exception(
            new InvalidOperationException(
                $"{member.Member.DeclaringType!.Name}.{member.Name} cannot be copied: {error.Message}",
                error
            )
        );

    private static T Copy<T>(T value, CopyMap map) => Of<T>.Copy(value, map);

    /// <summary>Returns true if plain assignment is a deep copy for this type, with no references to remap.</summary>
    private static bool IsPlain(Type type)
    {
        // Assets are shared between original and clone, so assigning the reference is enough. A
        // field declared as StageObject itself may hold a scene object or component, which needs
        // the map.
        if (type.IsAssignableTo(typeof(StageObject)))
            return !type.IsAssignableTo(typeof(Component))
                && type != typeof(SceneObject)
                && type != typeof(StageObject);
        // Must come before the look at fields: a primitive such as int has a field of its own
        // type, and the recursion would not end.
        if (type.IsPrimitive || type.IsEnum || type == typeof(string))
            return true;
        return type.IsValueType
            && type.GetFields(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic)
                .All(f => IsPlain(f.FieldType));
    }

    /// <summary>Caches the copy function for one type.</summary>
    private static class Of<T>
    {
        /// <summary>Compiling takes as long as hundreds of copies by reflection.</summary>
        private const int FewCopies = 50;

        [PerProcess]
        private static int copies;

        public static readonly Func<T, CopyMap, T> Copy = Make();

        private static Func<T, CopyMap, T> Make()
        {
            Type type = typeof(T);
            if (type.IsAssignableTo(typeof(StageObject)))
                return Call(nameof(Remap), type);
            if (AuthoredMember.ElementOf(type) is { } element)
                return Call(type.IsArray ? nameof(CopyArray) : nameof(CopyList), element);
            if (IsPlain(type) || Nullable.GetUnderlyingType(type) is not null)
                return (value, _) => value;
            return CopyRecord;
        }

        private static Func<T, CopyMap, T> Call(string method, Type argument) =>
            Own(method).MakeGenericMethod(argument).CreateDelegate<Func<T, CopyMap, T>>();

        private static T CopyRecord(T value, CopyMap map)
        {
            if (value is null)
                return value;
            RuntimeHelpers.EnsureSufficientExecutionStack(); // code may have made a record hold itself
            // A struct starts as a boxed copy with all its fields, and the setters write into that
            // box. A class is built anew from its runtime type, so a subclass survives and members
            // that are not authored keep what the constructor gave them.
            object copy = typeof(T).IsValueType
                ? RuntimeHelpers.GetObjectValue(value)!
                : Activator.CreateInstance(value.GetType(), true)!;
            // The first 51 copies (count 0 to 50) use reflection; the next asks Ready, which
            // starts the compilation, and reflection goes on until that is done. Structs stay out,
            // because the delegate's cast would unbox a separate value and its writes would miss
            // the copy.
            if (!typeof(T).IsValueType && copies > FewCopies && Ready(value.GetType()) is { } copier)
                copier(value, copy, map);
            else
                foreach (AuthoredMember member in AuthoredType.Of(value.GetType()).Members)
                    member.Set(copy, CopyBoxed(member.Type, member.Get(value), map));
            copies++;
            if (copy is StageEventBase copied)
                CopyEvent(value as StageEventBase, copied, map);
            return (T)copy;
        }
    }

    [PerProcess]
    private static readonly ConcurrentDictionary<Type, Func<object?, CopyMap, object?>> Boxed = new();

    /// <summary>
    /// Leads from reflection, where the member type is known only at run time, to Of&lt;T&gt;. The
    /// declared type selects T; CopyRecord then looks at the value's own class.
    /// </summary>
    private static object? CopyBoxed(Type type, object? value, CopyMap map) =>
        value is null || IsPlain(type)
            ? value
            : Boxed.GetOrAdd(
                type,
                static t => Own(nameof(Unbox)).MakeGenericMethod(t).CreateDelegate<Func<object?, CopyMap, object?>>()
            )(value, map);

    private static object? Unbox<T>(object? value, CopyMap map) => Of<T>.Copy((T)value!, map);

    private static T? Remap<T>(T? value, CopyMap map)
        where T : StageObject => map.Remap(value);

    /// <summary>The clone keeps its own event object, and receives only the authored listeners.</summary>
    private static void CopyEvent(StageEventBase? from, StageEventBase? to, CopyMap map)
    {
        // Without authored listeners in the original, the target's stay as they are.
        if (from is { Persistent.Length: > 0 } && to is not null)
            to.Persistent = CopyArray(from.Persistent, map)!;
    }

    private static T[]? CopyArray<T>(T[]? from, CopyMap map)
    {
        if (from is null)
            return null;
        // A shallow clone suffices for plain elements; others are copied one by one, so that
        // references in them are remapped.
        if (IsPlain(typeof(T)))
            return (T[])from.Clone();
        var to = new T[from.Length];
        for (int i = 0; i < to.Length; i++)
            to[i] = Of<T>.Copy(from[i], map);
        return to;
    }

    private static List<T>? CopyList<T>(List<T>? from, CopyMap map)
    {
        if (from is null)
            return null;
        if (IsPlain(typeof(T)))
            return [.. from];
        List<T> to = new(from.Count);
        foreach (T item in from)
            to.Add(Of<T>.Copy(item, map));
        return to;
    }
}
