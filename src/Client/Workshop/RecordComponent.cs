namespace project.game.component;

using Hexmarch;
using Kiv;
using project.core.request;

/// <summary>The reports of the battles that were fought on a workshop map. Those fetched before show at once.</summary>
public sealed class RecordComponent : NodeComponent
{
    public const string COMPONENT_KEY = "Record";

    [StateKey]
    public const string LIST_MAP = "listMap",
        RECORD_INFO = "recordInfo",
        RECORD_LIST = "recordList";

    [EventKey]
    public const string SHOW_SETTLEMENT = "showSettlement";

    private readonly BasePage _page;
    private readonly Json _state = Json.Object().With(LIST_MAP, Json.Object());
    private string? _currentKey;

    public RecordComponent(BasePage page)
    {
        _page = page;
        page.RegisterComponent(this, _state);
    }

    public static void RegisterRefData() => PageKeys.Declare(typeof(RecordComponent), COMPONENT_KEY);

    public string GetKey() => COMPONENT_KEY;

    public void OnInit() => _page.OnClick(SHOW_SETTLEMENT, (int index) => ShowSettlement(_state[RECORD_LIST][index]));

    public void OnDestroy() { }

    /// <param name="key">the map's number</param>
    public void SetCurrentRecordKey(string key)
    {
        _currentKey = key;
        Show(_state[LIST_MAP][key]);
    }

    /// <inheritdoc cref="SetCurrentRecordKey"/>
    public void GetRecord(string key) =>
        CoreRequest.GetCustomRecord(
            key,
            records =>
            {
                _state[LIST_MAP][key] = records;
                // A slow answer must not put its battles under another map.
                if (key == (_currentKey ?? key))
                    Show(records);
            }
        );

    private void Show(Json records)
    {
        _state[RECORD_INFO] = records.IsObject ? records : Json.Object();
        _state[RECORD_LIST] = records["list"].IsList ? records["list"] : Json.List();
        _page.RefreshUI();
    }

    private void ShowSettlement(Json battle)
    {
        if (battle.IsObject)
            _page.Send(Message.ShowSettlement, battle);
    }

    public static class Message
    {
        /// <summary>With the entry of the list that the player has chosen.</summary>
        public static readonly SystemValue ShowSettlement = SystemValue.Gain;
    }
}
