namespace project.core.component;

using Hexmarch;
using Kiv;
using project.core.request;
using project.core.view;
using project.game;

/// <summary>
/// Shows a page's guides and keeps its badges. Tips go into the state under "guide", where the templates "Guide/Menu"
/// and "Guide/Battle" show them one at a time; dialogues and teaching panels play on the <see cref="GuideView"/>.
/// </summary>
public sealed partial class GuideComponent : NodeComponent
{
    public const string COMPONENT_KEY = "guide";

    public readonly Json state = Json.Object().With(BADGE, Json.Object());

    private readonly BasePage Page;

    /// <summary>Runs when the guide in the node tree ends.</summary>
    private Action? cb;
    private IReadOnlyDictionary<string, Action>? _stepCallbacks;
    private Action? _skip;
    private GuideFlow? _currentFlow;

    public GuideComponent(BasePage page)
    {
        Page = page;
        page.RegisterComponent(this, state);
    }

    private int Index => state[INDEX].Int;
    private bool IsOpen => state[TIP_SHOW].Flag || state[DIALOGUE_SHOW].Flag || state[TEACH_SHOW].Flag;

    public string GetKey() => COMPONENT_KEY;

    public void OnInit()
    {
        Page.OnClick(GUIDE_NEXT, Next);
        Page.OnClick(GUIDE_PREV, () => Change(Index - 1));
        Page.OnClick(GUIDE_CHANGE, (int index) => Change(index));
        Page.OnClick(GUIDE_CLOSE, Close);
        Page.OnClick(GUIDE_CLICK, Close);
        Page.OnClick(GUIDE_SKIP, Skip);
        InitBadgeMessages();
    }

    public void OnDestroy() => _currentFlow?.Drop();

    /// <param name="configKey">a key of <see cref="GuideConfig"/></param>
    /// <param name="finish">runs instead of the guide, if that is not registered or the player has seen it</param>
    /// <param name="callbacks">by step key, what happens when the player leaves that step</param>
    /// <param name="skip">runs when the player ends the guide early</param>
    /// <param name="again">also for a player who has seen it</param>
    public void ShowGuide(
        string configKey,
        Action? finish = null,
        IReadOnlyDictionary<string, Action>? callbacks = null,
        Action? skip = null,
        bool again = false
    )
    {
        var isRemembered = GuideConfig.ShouldPersist(configKey);
        if (
            GuideConfig.Get(configKey) is not { } entry
            || (isRemembered && !again && CoreRequest.CoreApi.IsGuideDone(configKey))
        )
        {
            finish?.Invoke();
            return;
        }
        Action? end = isRemembered ? () => CoreRequest.CoreApi.SetGuideDone(configKey) : null;
        if (entry.mode is GuideMode.Teach or GuideMode.Dialogue)
        {
            Play(configKey, entry.mode, end);
            return;
        }
        Open(TIP_SHOW, GuideConfig.ToJSONArray(entry), end, callbacks);
        _skip = skip;
    }

    /// <param name="list"><see cref="GuideItem"/> records</param>
    /// <param name="end">runs when the player has left the last one</param>
    public void ShowTip(Json list, Action? end) => Open(TIP_SHOW, list, end);

    /// <summary>Points at one thing, without words.</summary>
    public void ShowTip(string key, Action? end) => ShowTip(Json.List([Json.Object().With(GuideItem.Key, key)]), end);

    public void ShowTip(float time, string key, Action? end)
    {
        state[TIP_SHOW] = true;
        GameCenter.single.WaitSeconds(time, () => ShowTip(key, end));
    }

    public void ShowDialogue(Json list, Action? end) => Open(DIALOGUE_SHOW, list, end);

    public void ShowTeach(Json list, Action? end) => Open(TEACH_SHOW, list, end);

    public void ShowDialogue(string configKey, Action? end) => Play(configKey, GuideMode.Dialogue, end);

    public void ShowTeach(string configKey, Action? end) => Play(configKey, GuideMode.Teach, end);

    private void Open(string display, Json list, Action? end, IReadOnlyDictionary<string, Action>? callbacks = null)
    {
        HideDisplays();
        cb = end;
        _stepCallbacks = callbacks;
        state[display] = true;
        state[LIST] = list;
        ShowItem(0);
    }

    private void Play(string configKey, GuideMode mode, Action? end)
    {
        if (GuideConfig.GetSteps(configKey, mode) is not { Length: > 0 } steps)
        {
            end?.Invoke();
            return;
        }
        _currentFlow?.Drop();
        _currentFlow = new(configKey, steps);
        _currentFlow.OnFinish = () =>
        {
            _currentFlow = null;
            end?.Invoke();
        };
        _currentFlow.Start();
    }

    private void Next()
    {
        if (state[LAST].Flag)
        {
            Close();
            return;
        }
        var list = state[LIST];
        StepCallback()?.Invoke();
        // The callback may have begun another guide.
        if (ReferenceEquals(list, state[LIST]))
            Change(Index + 1);
    }

    /// <summary>The guide ends before its step's callback runs, so that the callback can begin the next guide.</summary>
    private void Close()
    {
        var callback = StepCallback();
        End();
        callback?.Invoke();
    }

    private void Skip()
    {
        var skip = _skip;
        End();
        skip?.Invoke();
    }

    private void Change(int index)
    {
        if (index >= 0 && index < state[LIST].Count)
            ShowItem(index);
    }

    private void ShowItem(int index)
    {
        var item = state[LIST][index];
        state[INDEX] = index;
        state[NUMBER] = index + 1;
        state[TOTAL] = state[LIST].Count;
        state[ITEM] = item.Exists ? item : Json.Object();
        state[LAST] = index + 1 >= state[LIST].Count;
        // A stop of a tour where a click does nothing is only told about.
        state[ARROW_SHOW] = _stepCallbacks is null || StepCallback() is not null;
        state[SPENDS] = state[ARROW_SHOW].Flag && item[GuideItem.Key].Text == Global.UpgradeStop;
        state[TEXT_SHOW] = item[GuideItem.Desc].Text != "";
        Page.RefreshChildUI(this);
    }

    private Action? StepCallback() => _stepCallbacks?.GetValueOrDefault(state[ITEM][GuideItem.Key].Text);

    private void End()
    {
        if (!IsOpen)
            return;
        HideDisplays();
        Page.RefreshChildUI(this);
        cb?.Invoke();
    }

    private void HideDisplays()
    {
        _stepCallbacks = null;
        _skip = null;
        state[TIP_SHOW] = false;
        state[DIALOGUE_SHOW] = false;
        state[TEACH_SHOW] = false;
    }
}
