namespace Game.Elements;

using global::Core.Defines;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;

/// <summary>What one element adds to the local side's vision. It remembers that, and so takes back exactly the same.</summary>
internal sealed class Vision
{
    private (Vector2Int Cell, int Range)? _given;

    public void Set(bool sees, Vector2Int cell, int range)
    {
        (Vector2Int, int)? wanted = sees ? (cell, range) : null;
        if (wanted == _given)
            return;
        // Adding first keeps the cells that stay seen away from zero.
        if (sees)
            BigGameService.single.UpdateView(cell, range, add: true);
        if (_given is { } given)
            BigGameService.single.UpdateView(given.Cell, given.Range, add: false);
        _given = wanted;
    }

    public void Clear() => Set(sees: false, default, 0);
}

/// <summary>Tells the HUD the figures of a building or a hero: at most once a frame, and only when they differ.</summary>
internal sealed class InfoEvent(CoreEventType type)
{
    private object?[]? _last;

    public bool IsDue { get; set; }

    public void Emit(object?[] info)
    {
        IsDue = false;
        if (_last is not null && DataTools.Equals(info, _last))
            return;
        _last = info;
        EventService.single.Emit((byte)type, (byte)CoreEventCategory.Update, info);
    }

    public void Forget() => _last = null;
}

internal static class ValueLists
{
    public static Json Entry(this Json list, string key, Json value)
    {
        list.Add(Json.Object().With("key", key).With("value", value));
        return list;
    }
}

/// <summary>Shows a number in the world.</summary>
public class ViewShow : Component
{
    public WorldText text = null!;

    public void SetNum(int n) => text.Text = $"{n}";
}
