namespace project.game.component;

using Hexmarch;
using Kiv;
using project.core.request;

/// <summary>The reports of the battles that were fought on a workshop map. Those fetched before show at once.</summary>
public sealed class RecordComponent : NodeComponent
{
    public const string COMPONENT_KEY = "Record";
    public const string LIST_MAP = "listMap";
    public const string RECORD_INFO = "recordInfo";
    public const string RECORD_LIST = "recordList";
    public const string SHOW_SETTLEMENT = "showSettlement";

    private readonly BasePage _page;
    private readonly Json _state = Json.Object().With(LIST_MAP, Json.Object());
    private string? _currentKey;

    public RecordComponent(BasePage page)
    {
        _page = page;
        page.RegisterComponent(this, _state);
    }

    public static void RegisterRefData()
    {
        RefData.AddRef("refreshKey", COMPONENT_KEY, "Record组件");
        RefData.AddRef("dataKey", COMPONENT_KEY, "Record组件");
        RefData.AddRef("eventKey", SHOW_SETTLEMENT, "战绩", "显示战绩");
        RefData.AddRef(COMPONENT_KEY, LIST_MAP, "列表集合");
        RefData.AddRef(COMPONENT_KEY, RECORD_INFO, "信息");
        RefData.AddRef(COMPONENT_KEY, RECORD_LIST, "列表");
        RefData.AddRef(COMPONENT_KEY, "record.meta", "结算");
    }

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
