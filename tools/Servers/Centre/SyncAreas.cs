namespace Hexmarch.Servers;

public enum SyncEvent
{
    Switch,
    Setting,
    Instance,
    Destroy,
    Queue,
    Broadcast,
    Apply,
    Assign,
    Time,
}

/// <summary>The object synchronisation: who is in which area. An area lives while somebody is in it.</summary>
public sealed class SyncAreas
{
    private readonly Dictionary<string, SyncArea> _areas = [];
    private readonly Dictionary<CentreSession, SyncArea> _areaOf = [];
    private uint _lastObjectId;

    private enum Setting
    {
        Bind = 1,
        Data,
        Gap,
    }

    public void Receive(CentreSession sender, SyncEvent what, byte[] body)
    {
        var fields = Pack.Read(body);
        if (what == SyncEvent.Switch)
            Enter(sender, fields.Text(0));
        else if (what != SyncEvent.Setting)
            AreaOf(sender).Receive(sender, what, body);
        else if (fields.Kind<Setting>(0) == Setting.Data)
            AreaOf(sender).SendData(sender, fields.Number(1));
        else if (fields.Kind<Setting>(0) == Setting.Gap)
        {
            // Everybody sees the whole area: it has no blocks, and a bound figure changes nothing.
            sender.Send(Service.ObjectSync.Frame(SyncEvent.Setting, Pack.Write([Setting.Gap, 0])));
        }
    }

    public void Forget(CentreSession session)
    {
        if (!_areaOf.Remove(session, out var area))
            return;
        area.Leave(session);
        if (area.IsEmpty)
            _areas.Remove(area.Name);
    }

    private void Enter(CentreSession session, string name)
    {
        Forget(session);
        if (!_areas.TryGetValue(name, out var area))
            _areas[name] = area = new(name, () => ++_lastObjectId);
        _areaOf[session] = area;
        area.Enter(session);
    }

    private SyncArea AreaOf(CentreSession session) =>
        _areaOf.GetValueOrDefault(session) ?? throw new InvalidDataException("the sender is in no area");
}
