/*
 * Holds the tables of triggers, conditions, event types and sub-types, and turns them into labels,
 * positions and stored numbers. The private properties pick the table that fits the current state
 * of the view model: whether it has a source, its target mode, its event type and its sides. The
 * label methods and the index methods go through the same properties, so a position in a dropdown
 * refers to the same entry in both. The static methods search the full tables instead and need no
 * open dialog.
 */
namespace project.game.view;

using Game.Defines;
using global::Core.Defines;
using Hexmarch;
using Kiv;
using project.core.view;

// What the dialog offers, and what each choice is called. Labels are looked up at every request: the language may change.
public sealed partial class EventDialogVM
{
    /// <summary>A building that is found by its cell.</summary>
    public const int DefaultTargetType = DefineType.BuildByte;

    public static readonly string[] CompareLabels = ["=", ">", "<", ">=", "<=", "!="];
    /// <summary>
    /// The position in this array is the dropdown's index and has to match TargetModeLabels entry
    /// for entry.
    /// </summary>
    public static readonly int[] TargetModeValues = [1];

    private static readonly Option[] GlobalTriggers =
    [
        new("Time", "EVENT_TRIGGER_TIME", (int)EventTriggerType.Time),
        new("Condition", "EVENT_TRIGGER_CONDITION", (int)EventTriggerType.Condition),
    ];
    /// <summary>
    /// Reuses entries of GlobalTriggers, which must stay declared above: static fields are
    /// initialised in textual order. The positions differ between the two lists, with Condition at
    /// 1 there and at 2 here, so an index is valid only for the list it came from.
    /// </summary>
    private static readonly Option[] TargetTriggers =
    [
        GlobalTriggers[0],
        new("Message", "EVENT_TRIGGER_MESSAGE", (int)EventTriggerType.Message),
        GlobalTriggers[1],
        new("Bindling", "EVENT_TRIGGER_BINDLING", (int)EventTriggerType.Bindling),
    ];
    private static readonly Option[] MessageTypes = [new("Occupy", "EVENT_MSG_OCCUPY", (int)MessageEvent.Occupy)];
    private static readonly Option[] GlobalConditions =
    [
        new("PlayerCount", "EVENT_COND_PLAYER_COUNT", (int)ConditionSourceType.EntityCount),
    ];
    private static readonly Option[] TargetConditions =
    [
        new("Force", "EVENT_COND_FORCE", (int)ConditionSourceType.EntityHealth),
    ];

    private static readonly Option[] Scales =
    [
        new("small", "EVENT_SCALE_SMALL"),
        new("medium", "EVENT_SCALE_MEDIUM"),
        new("large", "EVENT_SCALE_LARGE"),
    ];
    private static readonly Option[] AttrChanges = [new("force", "EVENT_ATTR_FORCE")];
    private static readonly Option[] TypeChanges =
    [
        new("house", "EVENT_BUILD_HOUSE"),
        new("guard", "EVENT_BUILD_GUARD"),
        new("flat", "EVENT_BUILD_FLAT"),
        new("watch", "EVENT_BUILD_WATCH"),
    ];
    /// <summary>
    /// Side n stands at position n - 1, which NameOfSide relies on. With four seats the range gives
    /// 2, 3 and 4, labelled AI1 to AI3 after the entry for side 1.
    /// </summary>
    private static readonly Option[] Bindlings =
    [
        new("1", "EVENT_BINDLING_SELF", 1),
        .. Enumerable
            .Range(2, MapDraft.Seats - 1)
            .Select(side => new Option($"{side}", $"EVENT_BINDLING_AI{side - 1}", side)),
    ];
    private static readonly Option[] Buffs = [new("forcePerSecond", "EVENT_BUFF_FORCE_PER_SEC")];

    private static readonly Kind[] BuildingKinds =
    [
        new("Rebellion", "EVENT_TYPE_REBELLION", EventActionType.CreateUnit, "EVENT_DESC_REBELLION", Scales),
        new("Sacrifice", "EVENT_TYPE_SACRIFICE", EventActionType.DestroyEntity, "EVENT_DESC_SACRIFICE", Scales),
        new("AttrChange", "EVENT_TYPE_ATTR_CHANGE", EventActionType.ModifyAttr, "EVENT_DESC_ATTR_CHANGE", AttrChanges),
        new(
            "TypeChange",
            "EVENT_TYPE_TYPE_CHANGE",
            EventActionType.ExecuteDirect,
            "EVENT_DESC_TYPE_CHANGE",
            TypeChanges
        ),
        new("Bindling", "EVENT_TYPE_BINDLING", EventActionType.Bindling, "EVENT_DESC_BINDLING", Bindlings),
    ];
    private static readonly Kind[] PlayerKinds = [new("Buff", "Buff", EventActionType.AddBuff, "", Buffs)];
    /// <summary>
    /// Has to follow the two arrays it copies, or they would still be null when it is initialised.
    /// </summary>
    private static readonly Kind[] AllKinds = [.. BuildingKinds, .. PlayerKinds];

    /// <param name="Code">the number that is stored beside the key</param>
    private record Option(string Key, string LabelKey, int Code = 0);

    /// <summary>
    /// The action's number is passed on as the option's code, so the searches by key and by code
    /// work for kinds as well.
    /// </summary>
    private sealed record Kind(string Key, string LabelKey, EventActionType Action, string DescKey, Option[] SubTypes)
        : Option(Key, LabelKey, (int)Action);

    public static string[] TargetModeLabels => [ViewTools.L("EVENT_TARGET_SPECIFY")];
    public static string[] MessageTypeLabels => Labels(MessageTypes);
    public static string[] BindlingLabels => Labels(Bindlings);

    private Option[] Triggers => HasSource ? TargetTriggers : GlobalTriggers;
    private Option[] Conditions => HasSource ? TargetConditions : GlobalConditions;
    /// <summary>
    /// Mode 0 is not among TargetModeValues, so the dropdown cannot choose it; a view model that
    /// has it offers the player kinds.
    /// </summary>
    private Kind[] Kinds => TargetMode == 0 ? PlayerKinds : BuildingKinds;
    /// <summary>
    /// The kind's own table lists every seat, so owners are narrowed to the sides of the map. A key
    /// that no kind has gives an empty list.
    /// </summary>
    private Option[] SubTypes => EventTypeKey == "Bindling" ? Owners : FindKind(EventTypeKey)?.SubTypes ?? [];
    /// <summary>
    /// Filtering shifts positions: with sides 1 and 3, side 3 is at index 1. An index into this
    /// list is therefore not a side number, and the code of the entry has to be used.
    /// </summary>
    private Option[] Owners => Array.FindAll(Bindlings, owner => Sides.Contains(owner.Code));

    public string[] GetTriggerLabels() => Labels(Triggers);

    public string[] GetConditionLabels() => Labels(Conditions);

    public string[] GetEventTypeLabels() => Labels(Kinds);

    public string[] GetSubTypeLabels() => Labels(SubTypes);

    public string[] GetOwnerLabels() => Labels(Owners);

    public int OwnerIndex => IndexOf(Owners, BindlingValue);

    public int TriggerTypeToSelectorIndex() => IndexOf(Triggers, TriggerType);

    public static int TargetModeToDropdownIndex(int mode) => Math.Max(0, Array.IndexOf(TargetModeValues, mode));

    /// <summary>
    /// An unknown key gives 0, whereas the reverse lookup below turns an unknown number into the
    /// first kind, Rebellion. A round trip is exact only for known kinds.
    /// </summary>
    public static int EventTypeKeyToActionType(string key) => FindKind(key)?.Code ?? 0;

    public static string ActionTypeToEventTypeKey(int number) => AllKinds[IndexOf(AllKinds, number)].Key;

    // An unknown key is its own label.
    public static string GetEventTypeLabel(string key) => LabelOf(AllKinds, key);

    /// <summary>
    /// The first match in the order of the kinds wins. Scales occur under two kinds but are the
    /// same entries, so either gives the same label; a new sub-type needs a key that no other kind
    /// uses with another label.
    /// </summary>
    public static string GetSubTypeLabel(string key) => LabelOf(AllKinds.SelectMany(kind => kind.SubTypes), key);

    public static string GetMessageLabel(string key) => LabelOf(MessageTypes, key);

    public static string GetConditionLabel(string key) => LabelOf([.. GlobalConditions, .. TargetConditions], key);

    /// <summary>What the map's author calls a side.</summary>
    public static string NameOfSide(int side) => BindlingLabels.ElementAtOrDefault(side - 1) ?? "?";

    /// <summary>The kind takes a number.</summary>
    public static bool HasParameter(string kind) => kind is "AttrChange" or "Buff";

    /// <summary>The building gets another kind or owner, which not every building can.</summary>
    public static bool ReplacesBuilding(string kind) =>
        kind is "Rebellion" or "Sacrifice" or "TypeChange" or "Bindling";

    private static Kind? FindKind(string key) => Array.Find(AllKinds, kind => kind.Key == key);

    private static string[] Labels(Option[] options) =>
        Array.ConvertAll(options, option => ViewTools.L(option.LabelKey));

    private static string LabelOf(IEnumerable<Option> options, string key) =>
        options.FirstOrDefault(option => option.Key == key) is { } found ? ViewTools.L(found.LabelKey) : key;

    // What a list does not hold selects its first entry.
    private static int IndexOf(Option[] options, string key) =>
        Math.Max(0, Array.FindIndex(options, option => option.Key == key));

    /// <summary>
    /// Options without a code of their own all have 0, so this search cannot tell them apart and
    /// finds the first.
    /// </summary>
    private static int IndexOf(Option[] options, int code) =>
        Math.Max(0, Array.FindIndex(options, option => option.Code == code));

    /// <summary>
    /// The key decides whenever it has text, and the number counts only without one. A key that is
    /// present but unknown selects the first entry, even if the number would have matched another.
    /// </summary>
    private static int IndexOf(Option[] options, Json key, Json code) =>
        key.Text.Length > 0 ? IndexOf(options, key.Text) : IndexOf(options, code.Int);
}
