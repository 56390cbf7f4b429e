namespace Kiv;

using Game;
using Game.Defines;
using Game.Managers;
using global::Core.Defines;
using Hexmarch;

/// <summary>
/// The records of a draft's buildings, gates and other things that a match reads: {"id", "offset", "detail"}, one for
/// each cell. The detail begins as the features of the element's row in the table, which are texts.
/// </summary>
public sealed class MapElements(MapDraft draft)
{
    private const string Player = "player",
        AllPositions = "allPositions";

    private readonly OrderedDictionary<Vector2Int, Json> _elementDic = [];

    /// <summary>The cell's record was added, changed or removed.</summary>
    public event Action<Vector2Int>? Changed;

    /// <summary>In the order in which they are saved and checked.</summary>
    public IEnumerable<KeyValuePair<Vector2Int, Json>> Records => _elementDic;

    public static DefineElement? DefinitionOf(Json? record) =>
        record is null ? null : GameCoreManager.single.GetElement(record["id"].Int);

    public static bool IsCapital(DefineElement? definition) => FamilyOf(definition) == BuildFamily.Base;

    /// <summary>Whether events can change its kind or owner.</summary>
    public static bool CanChangeByEvent(DefineElement? definition) =>
        FamilyOf(definition) is { } family && GameLogicModule.CanChangeByEvent(family);

    public static Json CreateElementInfo(DefineElement definition) =>
        RefreshElementInfo(definition, Json.Object().With("id", definition.Id));

    /// <summary>Adds the settings that the record lacks, such as those that the table has gained since it was made.</summary>
    public static Json RefreshElementInfo(DefineElement? definition, Json record)
    {
        var detail = record.ObjectAt("detail");
        foreach (var (key, value) in definition?.FeatureList ?? [])
        {
            if (key != Player && !detail.Has(key))
                detail[key] = key == AllPositions ? Json.List() : value;
        }
        return record;
    }

    public static Json CreateAi() =>
        Json.Object().With("aiMode", AiModes.Easy).With("characterId", 0).With("group", 0).With("difficulty", 0);

    public static Json CreatePlayer() => Json.Object().With("group", 0);

    /// <summary>The texts of a record's paths: "positions" is the first, "allPositions" holds several.</summary>
    public static string[] PathsOf(Json record) =>
        record["detail"]["positions"] is { Exists: true } only
            ? [only.Text]
            : [.. record["detail"][AllPositions].Select(path => path.Text)];

    public Json? GetElementInfo(Vector2Int cell) => _elementDic.GetValueOrDefault(cell);

    /// <summary>A cell that has a record keeps it.</summary>
    public void AddElement(Vector2Int cell, Json record)
    {
        record["offset"] = MathTools.ToString(cell);
        _elementDic.TryAdd(cell, record);
        SetElement(cell);
    }

    /// <summary>A new capital goes to the first side without one: each side needs just one.</summary>
    public void GiveToNextSide(Vector2Int cell)
    {
        if (GetElementInfo(cell) is not { } capital || !IsCapital(DefinitionOf(capital)))
            return;
        var taken = _elementDic
            .Values.Where(record => IsCapital(DefinitionOf(record)))
            .Select(record => record["detail"]["identity"].Int)
            .ToHashSet();
        capital["detail"]["identity"] = Enumerable
            .Range(1, MapDraft.Seats)
            .FirstOrDefault(side => !taken.Contains(side));
        SaveElement(capital);
    }

    /// <summary>Moves the record, and the events that name its cell.</summary>
    public void ChangeElement(Vector2Int from, Vector2Int to)
    {
        if (from == to || !_elementDic.Remove(from, out var record))
            return;
        draft.Events.Follow(from, to);
        SetElement(from);
        AddElement(to, record);
    }

    public void RemoveElement(Vector2Int cell)
    {
        if (!_elementDic.Remove(cell))
            return;
        draft.Events.Forget(cell);
        SetElement(cell);
    }

    /// <summary>Raises <see cref="Changed"/>, so that the views redraw the cell.</summary>
    public void SetElement(Vector2Int cell) => Changed?.Invoke(cell);

    /// <summary>Takes a record that the page has edited.</summary>
    public void SaveElement(Json record)
    {
        var cell = MathTools.ToVector2(record["offset"].Text);
        if (!_elementDic.ContainsKey(cell))
            return;
        FitPlayerToIdentity(record);
        _elementDic[cell] = record;
        SetElement(cell);
        draft.MarkChanged();
    }

    public void Clear()
    {
        Vector2Int[] cells = [.. _elementDic.Keys];
        _elementDic.Clear();
        Array.ForEach(cells, SetElement);
    }

    /// <summary>
    /// Takes the records of a map whose board is built. The last one of a cell counts. A record without an item is dropped,
    /// and so is a building or element without a record.
    /// </summary>
    internal void LoadElementInfo(IEnumerable<(Vector2Int Cell, Json Record)> records)
    {
        foreach (var (cell, record) in records)
        {
            if (draft.ItemAt(cell) is null)
                continue;
            ClearInvalidPaths(record.ObjectAt("detail"));
            _elementDic.Remove(cell);
            AddElement(cell, record);
        }

        foreach (var block in draft.Terrain.blockList.ToArray())
        {
            var needsRecord =
                block.item is { elementType: "Builds" or "Elements" } item && item.centerOffset == block.offset;
            if (needsRecord && !_elementDic.ContainsKey(MathTools.ToVector2(block.offset)))
                draft.Terrain.RemoveItem(block.offset);
        }
    }

    private void ClearInvalidPaths(Json detail)
    {
        if (MapPaths.Parse(detail["positions"].Text) is null)
        {
            detail["positions"] = "";
            draft.MarkChanged();
        }
        if (detail[AllPositions] is not { IsList: true } paths)
            return;
        for (var i = 0; i < paths.Count; i++)
        {
            if (MapPaths.Parse(paths[i].Text) is not null)
                continue;
            paths[i] = "";
            draft.MarkChanged();
        }
    }

    /// <summary>Null for what is no building.</summary>
    private static string? FamilyOf(DefineElement? definition) =>
        definition?.Type == "Builds" ? GameCoreManager.single.GetBuild(definition.DataId)?.ParentKey : null;

    /// <summary>Only a computer player's settings have a "characterId"; a human player chooses the commander.</summary>
    private static void FitPlayerToIdentity(Json record)
    {
        var detail = record["detail"];
        if (!detail.Has("identity"))
            return;
        var identity = detail["identity"].Int;
        if (identity < 1)
        {
            detail.Remove(Player);
            return;
        }
        if (DefinitionOf(record)?.GetFeature(Player) is null)
            return;
        var isComputer = identity > 1;
        if (!detail[Player].IsObject || detail[Player].Has("characterId") != isComputer)
            detail[Player] = isComputer ? CreateAi() : CreatePlayer();
    }
}
