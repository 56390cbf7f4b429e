namespace Core;

using global::Core.Basics;
using global::Core.Defines;
using Hexmarch;

/// <summary>The look-ups and factories that the centre module needs from the match.</summary>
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

    /// <summary>The targets of a ranged direct around a cell.</summary>
    IReadOnlyList<CoreData>? FindTargets(CoreData self, Vector2Int position, DirectDefine direct);

    /// <summary>Runs a custom direct, identified by a key and a value.</summary>
    void ExecuteCustomDirect(string key, string value, DirectDefine direct, CoreData source, CoreData? target);

    /// <summary>Runs a direct that creates an object on a cell.</summary>
    void ExecuteCreateDirect(
        int createType,
        int createValue,
        Vector2Int position,
        DirectDefine direct,
        CoreData source,
        CoreData target
    );
}

/// <summary>The match interface of the centre module.</summary>
public interface CenterCore : CenterTools, CoreMapHandle
{
    void OnHealthChange(CoreData? attacker, CoreData? target, int value, bool isDamage);
}
