namespace Hexmarch.Tests;

using System.Reflection;
using global::Core.Defines;
using global::Game.Defines;
using Kiv;
using project.game.define;

/// <summary>
/// The rules and the menus read the same tables by position, each with a list of columns of its own. A column that one
/// of them has moved would give the other a neighbour's value, without an error.
/// </summary>
public class ColumnTests
{
    /// <summary>The given names of the menus that differ.</summary>
    private static readonly Dictionary<string, string> Aliases = new()
    {
        ["UnitDefine.TargetMode"] = "mode",
        ["UnitDefine.DimensionScore"] = "dimensionScor",
        ["DirectDefine.TargetIdentity"] = "identity",
        ["Card.Quality"] = "quility",
        ["Character.SmallEffect"] = "small",
        ["Character.MiddleEffect"] = "middle",
        ["Character.BigEffect"] = "large",
        ["Trick.TargetEffect"] = "effect",
    };

    public static TheoryData<Type, FieldList> Tables =>
        new()
        {
            { typeof(BuildDefine), BuildInfo.fields },
            { typeof(UnitDefine), UnitInfo.fields },
            { typeof(DirectDefine), DirectInfo.fields },
            { typeof(Card), CardInfo.fields },
            { typeof(Tool), ToolInfo.fields },
            { typeof(Strengthen), StrengthenInfo.fields },
            { typeof(Character), CharacterInfo.fields },
            { typeof(Hero), HeroInfo.fields },
            { typeof(Trick), TrickInfo.fields },
        };

    [Theory]
    [MemberData(nameof(Tables))]
    public void TheRulesAndTheMenusNameAColumnAlike(Type row, FieldList menu)
    {
        var differing = new List<string>();
        foreach (var member in row.GetProperties())
        {
            if (member.GetCustomAttribute<ColumnAttribute>() is not { Index: var column })
                continue;
            var name = Aliases.GetValueOrDefault($"{row.Name}.{member.Name}", member.Name);
            var field = menu.Index().FirstOrDefault(field => (field.Item.element ?? field.Index) == column).Item;
            if (field is not null && !field.isCustorm && !field.key.Equals(name, StringComparison.OrdinalIgnoreCase))
                differing.Add($"{column}: {member.Name}, {field.key}");
        }
        Assert.Empty(differing);
    }
}
