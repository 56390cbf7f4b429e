namespace Hexmarch.Tests.Toolbox;

using System.Reflection;

/// <summary>
/// The members that the programs can reach: follows the compiled code from their entry points and from the classes that
/// content files name. It errs on the side of "reached": a class that is created counts with all its overrides.
/// </summary>
internal sealed class ReachedCode
{
    /// <summary>Where pages and components declare their keys; the tool Bindings calls it by its name.</summary>
    private const string KeyDeclarations = "RegisterRefData";

    private const BindingFlags Own =
        BindingFlags.Public
        | BindingFlags.NonPublic
        | BindingFlags.Instance
        | BindingFlags.Static
        | BindingFlags.DeclaredOnly;

    private readonly HashSet<Assembly> _known;
    private readonly Dictionary<(Module, int), MemberInfo?> _users = [];
    private readonly Queue<MemberInfo> _unread = [];
    private readonly HashSet<Type> _created = [];
    private readonly HashSet<Type> _reflected = [];
    private MemberInfo? _current;

    public ReachedCode(IEnumerable<Assembly> known) => _known = [.. known];

    public bool Contains(MemberInfo member) => _users.ContainsKey((member.Module, member.MetadataToken));

    /// <summary>A member that uses this one, if it is no entry point itself.</summary>
    public MemberInfo? UserOf(MemberInfo member) => _users.GetValueOrDefault((member.Module, member.MetadataToken));

    public void AddEntryPoint(MethodBase method)
    {
        _current = null;
        Reach(method);
        ReadAll();
    }

    /// <summary>A class that a content file names: it is created, and the file may set any property.</summary>
    public void AddNamed(Type type)
    {
        _current = null;
        foreach (var constructor in type.GetConstructors(Own))
            Reach(constructor);
        foreach (var property in type.GetProperties(Own))
            Reach(property.SetMethod);
        ReadAll();
    }

    private void ReadAll()
    {
        while (_unread.TryDequeue(out var member))
        {
            _current = member;
            ReadAttributes(member);
            if (member is Type type)
                ReadType(type);
            else if (member is FieldInfo field)
                ReadField(field);
            else if (member is MethodBase method)
                ReadMethod(method);
        }
    }

    private void Reach(MemberInfo? member)
    {
        if (member is Type type)
        {
            if (type.HasElementType)
                Reach(type.GetElementType());
            if (type.HasElementType || type.IsGenericParameter || type.IsFunctionPointer)
                return;
            foreach (var argument in type.GetGenericArguments())
                Reach(argument);
            member = Definition(type);
        }
        else if (member is not null)
        {
            ReachOwner(member);
        }

        if (member is null || !_known.Contains(member.Module.Assembly))
            return;
        if (_users.TryAdd((member.Module, member.MetadataToken), _current))
            _unread.Enqueue(member);
    }

    private void ReachOwner(MemberInfo member)
    {
        Reach(member.DeclaringType);
        if (member is MethodInfo { IsGenericMethod: true } method)
        {
            // Such as Load<T>(), which creates a T by reflection.
            foreach (var argument in method.GetGenericArguments())
                Reflect(argument);
        }
        if (!_known.Contains(member.Module.Assembly) || member is ConstructorInfo { IsStatic: true })
            return;
        var owner = Definition(member.DeclaringType!);
        Reach(owner.TypeInitializer);
        if (member is ConstructorInfo)
            Create(owner);
    }

    private void Create(Type type)
    {
        if (!_created.Add(type))
            return;
        foreach (var method in type.GetMethods(Own))
        {
            if (method.IsVirtual || method.Name == KeyDeclarations || IsMarked(method))
                Reach(method);
        }
        foreach (var field in type.GetFields(Own).Where(IsMarked))
            Reach(field);
        foreach (var property in type.GetProperties(Own).Where(IsMarked))
        {
            Reach(property.GetMethod);
            Reach(property.SetMethod);
        }
    }

    /// <summary>Created by reflection, as a row of a table or a record of a file is, with the records in its fields.</summary>
    private void Reflect(Type type)
    {
        Reach(type);
        foreach (var argument in type.GetGenericArguments())
            Reflect(argument);
        if (type.HasElementType)
        {
            Reflect(type.GetElementType()!);
            return;
        }

        type = Definition(type);
        if (type.IsGenericParameter || !_known.Contains(type.Assembly) || !_reflected.Add(type))
            return;
        if (type is { IsAbstract: true, IsSealed: true })
        {
            foreach (var method in type.GetMethods(Own))
                Reach(method);
        }
        foreach (var constructor in type.GetConstructors(Own).Where(made => made.GetParameters().Length == 0))
            Reach(constructor);
        if (type.IsValueType || (type.BaseType == typeof(object) && type.GetConstructor(Type.EmptyTypes) is not null))
        {
            foreach (var field in type.GetFields(Own).Where(field => !field.IsStatic))
                Reflect(field.FieldType);
        }
    }

    private void ReadAttributes(MemberInfo member)
    {
        foreach (var attribute in member.GetCustomAttributesData())
        {
            Reach(attribute.Constructor);
            var values = attribute.ConstructorArguments.Concat(
                attribute.NamedArguments.Select(named => named.TypedValue)
            );
            foreach (var type in values.Select(value => value.Value).OfType<Type>())
                Reflect(type);
        }
    }

    private void ReadType(Type type)
    {
        Reach(type.BaseType);
        Reach(type.DeclaringType);
        foreach (var contract in type.GetInterfaces())
            Reach(contract);
        if (type.IsInterface)
        {
            foreach (var method in type.GetMethods(Own))
                Reach(method);
        }
        if (type.IsValueType)
        {
            // No constructor need run for one.
            Create(type);
            foreach (var field in type.GetFields(Own))
                Reach(field);
        }
    }

    private void ReadField(FieldInfo field)
    {
        Reach(field.FieldType);
        // A core creates the modules that others ask for.
        if (field.IsDefined(typeof(global::Core.InjectAttribute)))
            Reflect(field.FieldType);
    }

    private void ReadMethod(MethodBase method)
    {
        if (method is MethodInfo { ReturnType: var result })
            Reach(result);
        foreach (var parameter in method.GetParameters())
            Reach(parameter.ParameterType);
        foreach (var local in method.GetMethodBody()?.LocalVariables ?? [])
            Reach(local.LocalType);
        foreach (var (used, isToken) in CompiledCode.MembersIn(method))
        {
            Reach(used);
            if (isToken && used is Type type)
                Reflect(type);
        }
    }

    /// <summary>Carries an attribute of ours, so it is read or set by reflection.</summary>
    private bool IsMarked(MemberInfo member) =>
        member.GetCustomAttributesData().Any(attribute => _known.Contains(attribute.AttributeType.Assembly));

    private static Type Definition(Type type) => type.IsGenericType ? type.GetGenericTypeDefinition() : type;
}
