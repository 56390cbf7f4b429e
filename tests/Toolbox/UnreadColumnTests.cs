namespace Hexmarch.Tests.Toolbox;

using System.Collections;
using System.Reflection;
using System.Text.RegularExpressions;
using Core.Defines;
using Game.Defines;
using Kiv;
using project.game.define;

/// <summary>Whoever fills a column of a table expects that the game reads it.</summary>
public sealed class UnreadColumnTests
{
    private const BindingFlags All =
        BindingFlags.Public
        | BindingFlags.NonPublic
        | BindingFlags.Instance
        | BindingFlags.Static
        | BindingFlags.DeclaredOnly;

    /// <summary>Loaded like all definitions, for rules that want them. None does yet.</summary>
    private static readonly Type[] _withoutReaders = [typeof(DefineUnitTemplateGroup)];

    private static readonly MethodInfo _rowsOf = typeof(GameCoreManager).GetMethod(nameof(GameCoreManager.GetAll))!;

    private readonly HashSet<(Module, int)> _used =
    [
        .. ToolboxTests
            .Layers.Select(Assembly.Load)
            .SelectMany(layer => layer.GetTypes())
            // Static constructors only declare the fields of the menus' records.
            .SelectMany(type =>
                type.GetMethods(All).Concat<MethodBase>(type.GetConstructors(All & ~BindingFlags.Static))
            )
            .SelectMany(CompiledCode.MembersIn)
            .Select(found => Id(found.Used)),
    ];

    private readonly string _menus = string.Join('\n', TextsOf("content/templates", "*.xml"));
    private readonly string _client = string.Join('\n', TextsOf("src/Client", "*.cs"));

    [Fact]
    public void TheGameReadsEveryColumnThatTheTablesFill()
    {
        ContentFiles.Use();
        var game = new GameCoreManager();
        game.OnInit();
        var unread =
            from row in typeof(DefineBase).Assembly.GetTypes()
            where row.IsSubclassOf(typeof(DefineBase)) && !row.IsAbstract && !_withoutReaders.Contains(row)
            let rows = ((IEnumerable)_rowsOf.MakeGenericMethod(row).Invoke(game, null)!).Cast<object>().ToList()
            from column in row.GetMembers()
            where column.IsDefined(typeof(ColumnAttribute))
            // What is the same in every row is written by the content tool.
            where rows.Select(entry => TextOf(column, entry)).Distinct().Skip(1).Any()
            where !RulesRead(column) && !MenusRead(row, column)
            select $"{row.Name}.{column.Name}";
        Assert.True(
            !unread.Any(),
            $"Use these columns, or take them out of content/tables:\n{string.Join('\n', unread)}"
        );
    }

    private static string? TextOf(MemberInfo column, object row)
    {
        var value = column is PropertyInfo property ? property.GetValue(row) : ((FieldInfo)column).GetValue(row);
        return value is Array list ? string.Join(' ', list.Cast<object>()) : value?.ToString();
    }

    private bool RulesRead(MemberInfo column) =>
        _used.Contains(Id(column is PropertyInfo property ? property.GetMethod! : column));

    /// <summary>They read the tables as records, by a field or by its key.</summary>
    private bool MenusRead(Type row, MemberInfo column)
    {
        var record = $"{row.Name.Replace("Define", "")}Info";
        var schema = typeof(ToolInfo).Assembly.GetTypes().FirstOrDefault(type => type.Name == record);
        if (schema?.GetField(column.Name)?.GetValue(null) is not Field field)
            return false;
        return _used.Contains(Id(schema.GetField(column.Name)!))
            || Regex.IsMatch(_menus, $@"\b{field.key}\b")
            || _client.Contains($"[\"{field.key}\"]", StringComparison.Ordinal);
    }

    private static IEnumerable<string> TextsOf(string folder, string files) =>
        Directory
            .EnumerateFiles(Path.Combine(Places.Root, folder), files, SearchOption.AllDirectories)
            .Select(File.ReadAllText);

    /// <summary>The same for a generic member and for each use of it.</summary>
    private static (Module, int) Id(MemberInfo member) => (member.Module, member.MetadataToken);
}
