namespace Kiv;

using Game.Elements;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>Shows the settings of a draft's elements on the board: the owner's colour, a plate, and the paths.</summary>
public sealed class ElementViews
{
    private readonly MapDraft _draft;
    private readonly Dictionary<Vector2Int, List<RoadShow>> RoadShowMap = [];

    public ElementViews(MapDraft draft)
    {
        _draft = draft;
        draft.Elements.Changed += Refresh;
    }

    /// <summary>The board's templates are plain models; a piece gets its plate when it has something to show.</summary>
    public static void RefreshElement(SceneObject piece, Json record)
    {
        var detail = record["detail"];
        // A gate exchanges its model when the wall beside it changes.
        piece.GetOrAdd<CreateSkin>().GetRenderer();
        var view = piece.GetOrAdd<CreateElement>();
        var team = (detail.Has("group") ? detail["group"] : detail["player"]["group"]).Int;
        if (piece.Get<BuildItem>()?.elementType != "Elements")
            view.Set(ColourOf(detail));
        view.SetHealth(detail.Has("health") ? detail["health"].Int : -1);
        view.SetName(detail["name"].Text);
        view.SetNotControl(detail["notControl"].Flag);
        view.SetGroup(team);
    }

    /// <summary>The sides 11 to 14 are the teams.</summary>
    private static int ColourOf(Json detail)
    {
        if (detail["defaultIdentity"].Int > 0)
            return detail["defaultIdentity"].Int;
        return detail["group"].Int > 0 ? 10 + detail["group"].Int : detail["identity"].Int;
    }

    private void Refresh(Vector2Int cell)
    {
        RemoveRoad(cell);
        var piece = _draft.ItemAt(cell)?.SceneObject;
        if (_draft.Elements.GetElementInfo(cell) is not { } record)
        {
            piece?.Get<CreateElement>()?.Clear();
            return;
        }
        if (piece is not null)
            RefreshElement(piece, record);
        SetElementPositions(cell, record);
    }

    /// <summary>A path whose roads have changed is not drawn; the check tells about it.</summary>
    private void SetElementPositions(Vector2Int cell, Json record)
    {
        foreach (var path in MapElements.PathsOf(record))
        {
            if (MapPaths.Follow(_draft.Roads, MapPaths.Parse(path) ?? []) is not { } way)
                continue;
            var line = ObjectService.single.MakeBase<RoadShow>("PlannedRoad")!;
            line.SetPath(way);
            RoadShowMap.TryAdd(cell, []);
            RoadShowMap[cell].Add(line);
        }
    }

    private void RemoveRoad(Vector2Int cell)
    {
        if (RoadShowMap.Remove(cell, out var lines))
            lines.ForEach(line => line.SceneObject.Destroy());
    }
}
