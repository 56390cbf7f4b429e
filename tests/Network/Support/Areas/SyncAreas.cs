/*
 * Sends each synchronisation message to the area that its sender has entered, and creates and
 * drops areas as players move. A Switch enters an area, and a Setting is answered here or with the
 * area's help. The other events go to the area unchanged. _entered and _areas must agree: a
 * session is in at most one area, and an area without members is removed from both. Forget has to
 * be called for sessions that end.
 */
namespace Hexmarch.Tests;

using Hexmarch.Servers;
using Kiv.Halvex.Logic;

/// <summary>The object synchronisation: who is in which area. An area lives while somebody is in it.</summary>
internal sealed class SyncAreas : ICentreService
{
    private readonly Dictionary<string, SyncArea> _areas = [];
    private readonly Dictionary<CentreSession, SyncArea> _entered = [];
    /// <summary>
    /// Shared by all areas, so an id stays distinct when its area is dropped and entered anew.
    /// </summary>
    private uint _lastObjectId;

    public void Receive(CentreSession sender, int code, byte[] body)
    {
        var what = (SyncEvent)code;
        var fields = Pack.Read(body);
        if (what == SyncEvent.Switch)
            Enter(sender, fields.Id(0));
        else if (what != SyncEvent.Setting)
            AreaOf(sender).Receive(sender, what, body);
        else
            ReceiveSetting(sender, fields);
    }

    public void Forget(params IReadOnlyCollection<CentreSession> sessions)
    {
        // Grouped by area, so that those who leave together reach Leave in one call. The lookup is
        // complete before the loop takes entries out of _entered. Sessions in no area are passed
        // over.
        foreach (var leavers in sessions.Where(_entered.ContainsKey).ToLookup(session => _entered[session]))
        {
            var area = leavers.Key;
            area.Leave([.. leavers]);
            foreach (var leaver in leavers)
                _entered.Remove(leaver);
            // The next player to enter this name gets a new area without objects.
            if (area.IsEmpty)
                _areas.Remove(area.Name);
        }
    }

    // Everybody sees the whole area: it has no blocks, and a bound figure changes nothing.
    private void ReceiveSetting(CentreSession sender, Fields fields)
    {
        switch (fields.Kind<SettingType>(0))
        {
            case SettingType.Bind:
                break;
            case SettingType.Data:
                AreaOf(sender).SendData(sender, fields.Number(1));
                break;
            case SettingType.Gap:
                // The answer is a gap of 0, whatever was asked, and needs no area.
                sender.Send(Service.ObjectSync.Frame(SyncEvent.Setting, Pack.Write([SettingType.Gap, 0])));
                break;
            case var other:
                throw new InvalidDataException($"setting {other} is refused");
        }
    }

    private void Enter(CentreSession session, string name)
    {
        // Also done for the name the session is already in: its own objects are destroyed, and it
        // goes to the end of the order of entry.
        Forget(session);
        if (!_areas.TryGetValue(name, out var area))
            _areas[name] = area = new(name, () => ++_lastObjectId);
        _entered[session] = area;
        area.Enter(session);
    }

    private SyncArea AreaOf(CentreSession session) =>
        _entered.GetValueOrDefault(session) ?? throw new InvalidDataException("the sender is in no area");
}
