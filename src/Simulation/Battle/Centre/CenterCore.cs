namespace Core;

using global::Core.Basics;
using global::Core.Defines;
using Hexmarch;

/// <summary>What the battle centre finds and makes in the match.</summary>
public interface CenterTools
{
    Unit? FindUnit(object? id);
    Build? FindBuild(object? id);
    Area? FindArea(object? id);
    Item? FindItem(object? id);
    Account? FindAccount(object? id);
    Node? FindNode(object? id);

    Unit MakeUnit();
    Build MakeBuild();
    Area MakeArea();
    Item MakeItem();
    Account MakeAccount();

    /// <summary>Whom a direct with a range reaches around a cell.</summary>
    IReadOnlyList<CoreData>? FindTargets(CoreData self, Vector2Int position, DirectDefine direct);

    /// <summary>A direct that does something of the match's own, by a word and its value.</summary>
    void ExecuteCustomDirect(string key, string value, DirectDefine direct, CoreData source, CoreData? target);

    /// <summary>A direct that puts something new on a cell.</summary>
    void ExecuteCreateDirect(
        int createType,
        int createValue,
        Vector2Int position,
        DirectDefine direct,
        CoreData source,
        CoreData target
    );
}

/// <summary>The match as the battle centre sees it.</summary>
public interface CenterCore : CenterTools, CoreMapHandle
{
    void OnHealthChange(CoreData? attacker, CoreData? target, int value, bool isDamage);
}
