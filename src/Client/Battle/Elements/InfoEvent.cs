namespace Game.Elements;

using global::Core.Defines;
using Kiv;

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
