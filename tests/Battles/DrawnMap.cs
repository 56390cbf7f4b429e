/*
 * Makes the map for one battle out of drawn settings: it copies a shipped record, reads the file
 * that belongs to it, and overwrites what the settings name. The constructor does all of this in
 * one pass. For a room it stops after the teams, the other seats and the switches of the map's
 * data; the other doors go on to the author's rules, lists, goal and event.
 */
namespace Hexmarch.Tests;

using global::Game;
using Kiv;
using project.game.component;
using project.game.define;
using project.game.view;

/// <summary>A battle map of the game, or what an author has made of it: the record that menus show, and the file.</summary>
internal sealed class DrawnMap
{
    private const int AnyVersion = 1_700_000_000;

    public DrawnMap(Settings settings, Door door)
    {
        var no = settings["map"]!;
        // Shipped is shared by battles that run in parallel, so only a copy may be changed.
        Record = Find(no).Copy();
        File = MapArchive.Read(Global.MatchMapWithId(no));
        var data = Record[CustomMapInfo.Data];
        Apply(MapData.fields, data);
        // Zip ends with the shorter side: "12" puts the first two seats in groups 1 and 2, and
        // further seats keep the group of the record, as they all do without the setting.
        foreach (var (seat, team) in data["playerList"].Zip(settings["teams"] ?? ""))
            seat.ObjectAt("data")["group"] = team - '0';
        foreach (var seat in data["playerList"].Skip(1))
        {
            seat["data"]["aiMode"] = settings["ai"] ?? "";
            seat["data"]["difficulty"] = settings.Number("bonus");
        }
        if (door == Door.Room)
            return;

        Record[CustomMapInfo.VersionTime] = AnyVersion;
        Record[CustomMapInfo.Category] = door == Door.Stage ? "stage" : "battle";
        Apply(MapConfigData.fields, data.ObjectAt("mapConfig"));
        foreach (var list in RandomSettings.Loadouts.Where(list => settings.Has(list.key)))
            data[list] = settings[list.key]!;
        if (settings.Has("goal"))
        {
            Record[CustomMapInfo.Type] = "fight";
            data[MapData.Target] = CellOf(settings.Number("goal"));
        }
        if (settings["event"] is { } scripted)
            File["events"] = PackedBytes.Write<string[]>([ReadEvent(scripted)]);

        void Apply(IEnumerable<Field> fields, Json target)
        {
            foreach (var field in RandomSettings.Switches(fields).Where(field => settings.Has(field.key)))
                target[field] = settings.Flag(field.key);
        }
    }

    /// <summary>The battle maps of the game, as the page of new rooms lists them.</summary>
    public static IReadOnlyList<Json> Shipped { get; } = [.. ShippedMaps.All()];

    public Json Record { get; }
    public SavedMap File { get; }

    public static Json Find(string no) => Shipped.First(map => map[CustomMapInfo.No].Text == no);

    /// <summary>A new event of a building.</summary>
    public static EventDialogVM EventDialog()
    {
        var dialog = new EventDialogVM(() => { }, () => { });
        dialog.ResetFields(EventDialogVM.CellEvent);
        return dialog;
    }

    private string ReadEvent(string text)
    {
        // Type, subtype, building and time, in this order: "3,1,7,20" aims at building 7 with time
        // 20. Fewer than four numbers throw.
        var numbers = text.Split(',').Select(int.Parse).ToArray();
        var dialog = EventDialog();
        dialog.SetEventType(numbers[0]);
        dialog.SetSubType(numbers[1]);
        dialog.TargetPosition = CellOf(numbers[2]);
        dialog.TimeValue = numbers[3];
        return dialog.CollectEvent().ToString();
    }

    /// <param name="building">its place in the file; any number will do</param>
    private string CellOf(int building)
    {
        var things = PackedBytes.Read<string[]>(File["info"]).Select(Json.Parse);
        // What has no health is not counted. The remainder keeps a number in range: of 5
        // buildings, 12 picks the one at index 2.
        var buildings = things.Where(thing => thing["detail"]["health"].Exists).ToList();
        return buildings[building % buildings.Count]["offset"].Text;
    }
}
