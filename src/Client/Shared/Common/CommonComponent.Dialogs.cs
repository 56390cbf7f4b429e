/*
 * Shows messages, questions, number pickers and text inputs by writing texts and a show flag into
 * the component's state, and turns the page events that come back into callbacks. An opener stores
 * its callback and the details first and raises the flag through Set last. An answer handler
 * lowers the flag before it calls back, so that a dialog opened by the callback stays open.
 * InitDialogEvents connects the handlers and has to run before an answer can arrive. Rewards go to
 * RewardDialog instead.
 */
namespace project.core.component;

using Hexmarch;
using Kiv;
using project.core.view;

// The shared dialogs. Titles and descriptions are text keys or ready texts. Each dialog remembers one callback, which runs
// after it has closed, so that the callback may open it again.
public sealed partial class CommonComponent
{
    /// <summary>
    /// CloseAllPanels sets exactly these state keys to false. A panel whose flag is missing here
    /// stays as it is when the others close.
    /// </summary>
    private static readonly string[] PanelFlags =
    [
        "tipsShow",
        "confirmShow",
        "modalShow",
        "numberShow",
        "changeInputShow",
        "settingShow",
        "languageShow",
        "countryShow",
        "gameSettingShow",
        "loginCodeShow",
        "userInfoShow",
        "changeNameModal",
        "changeAvatarModal",
        "feedbackShow",
        "redemptionCodeShow",
        "logShow",
        "isWaiting",
    ];

    /// <summary>The controller of the scene whose panels are open.</summary>
    private NodePage? _scenePage;
    private Action? confirmAction;
    private Action<bool>? modalAction;
    private Action<int>? numberCb;
    /// <summary>
    /// OpenInput writes this and changeMoreCb together, and its callers here fill at most one of
    /// them, so no callback of an earlier input survives.
    /// </summary>
    private Action<string>? changeCb;
    private Action<string, string>? changeMoreCb;

    public void Tips(string title, string desc) => OpenDialog("tips", title, desc);

    /// <summary>A notice with one button.</summary>
    public void Confirm(string title, string desc, Action? action)
    {
        confirmAction = action;
        OpenDialog("confirm", title, desc);
    }

    /// <summary>A question. Closing it without an answer calls nothing.</summary>
    public void Modal(string title, string desc, Action<bool>? cb) => Modal(title, desc, Json.Null, cb);

    /// <param name="consume">A cost to show. While its "ok" is false, the question cannot be answered with yes.</param>
    public void Modal(string title, string desc, Json consume, Action<bool>? cb)
    {
        modalAction = cb;
        state["modalConsume"] = consume;
        // Without a cost the answer yes is allowed; with one, its own "ok" decides, so a cost
        // whose "ok" is false gives false here.
        state["modalOk"] = !consume.Exists || consume["ok"].Flag;
        OpenDialog("modal", title, desc);
    }

    /// <summary>
    /// The number in the state, not n, is what the answer returns: opened with 3 and raised twice
    /// by Add, it hands 5 to cb.
    /// </summary>
    public void Number(int n, int min, int max, Action<int>? cb)
    {
        numberCb = cb;
        state.With("number", n).With("minNumber", min).With("maxNumber", max);
        Set("numberShow", true);
    }

    public void InputName(string title, string name, Action<string>? cb) => OpenInput(title, name, null, cb, null);

    public void InputDesc(string title, string desc, Action<string>? cb) => OpenInput(title, null, desc, cb, null);

    public void InputNameAndDesc(string title, string name, string desc, Action<string, string>? cb) =>
        OpenInput(title, name, desc, null, cb);

    public void ShowReward(Json list) => RewardDialog.Show(list);

    private void InitDialogEvents()
    {
        Page.OnChange("showTips", (Json tip) => Tips(tip["title"].Text, tip["desc"].Text));
        OnDismiss("showTips", "tipsShow");
        Page.OnEvent("showConfirm", UIEvent.Confirm, AnswerConfirm);
        Page.OnEvent("showModal", UIEvent.Confirm, () => CloseModal()?.Invoke(true));
        Page.OnEvent("showModal", UIEvent.Cancel, () => CloseModal()?.Invoke(false));
        Page.OnEvent("showModal", UIEvent.Close, () => CloseModal());
        Page.OnEvent("showReward", UIEvent.Close, () => Set("rewardList", Json.List()));

        Page.OnEvent("changeNumber", UIEvent.Add, () => Set("number", state["number"].Int + 1));
        Page.OnEvent("changeNumber", UIEvent.Reduce, () => Set("number", state["number"].Int - 1));
        Page.OnChange("changeNumber", (int number) => Set("number", number));
        Page.OnEvent("showNumber", UIEvent.Confirm, AnswerNumber);
        OnDismiss("showNumber", "numberShow", canCancel: true);

        Page.OnChange("changeInput", (string field, string text) => EditInput(field, text));
        Page.OnEvent("changeInput", UIEvent.Confirm, AnswerInput);
        OnDismiss("changeInput", "changeInputShow", canCancel: true);
    }

    /// <summary>
    /// Calls no callback: the panels close without an answer. It writes the flags without Set.
    /// </summary>
    private void CloseAllPanels()
    {
        foreach (var flag in PanelFlags)
            state[flag] = false;
    }

    /// <summary>
    /// The kind is the prefix of three state keys: "modal" fills modalTitle and modalDesc and
    /// raises modalShow.
    /// </summary>
    private void OpenDialog(string kind, string title, string desc)
    {
        state[kind + "Title"] = title;
        state[kind + "Desc"] = desc;
        Set(kind + "Show", true);
    }

    private void AnswerConfirm()
    {
        // The callback is taken out before it runs. A second click finds null, and a callback that
        // opens another confirm keeps its new action.
        var action = confirmAction;
        confirmAction = null;
        Set("confirmShow", false);
        action?.Invoke();
    }

    /// <summary>
    /// Hands the callback over instead of calling it, since the caller knows the answer: true,
    /// false or none at all. A second click gets null.
    /// </summary>
    private Action<bool>? CloseModal()
    {
        var action = modalAction;
        modalAction = null;
        Set("modalShow", false);
        return action;
    }

    private void AnswerNumber()
    {
        // A dialog takes clicks while it fades out.
        if (!state["numberShow"].Flag)
            return;
        Set("numberShow", false);
        numberCb?.Invoke(state["number"].Int);
    }

    /// <summary>A field whose text is null is not shown.</summary>
    private void OpenInput(string title, string? name, string? desc, Action<string>? one, Action<string, string>? both)
    {
        changeCb = one;
        changeMoreCb = both;
        state["changeInputTitle"] = title;
        // A hidden field also holds "", so the two Show flags, not the texts, tell it from an
        // empty one.
        state["changeInputName"] = name ?? "";
        state["changeInputDesc"] = desc ?? "";
        state["changeInputNameShow"] = name is not null;
        state["changeInputDescShow"] = desc is not null;
        Set("changeInputShow", true);
    }

    private void EditInput(string field, string text)
    {
        if (field == "name")
            Set("changeInputName", text);
        else if (field == "desc")
            Set("changeInputDesc", text);
    }

    private void AnswerInput()
    {
        if (!state["changeInputShow"].Flag)
            return;
        // Both texts are read before the callback runs, because it may open the input again and
        // overwrite them.
        var name = state["changeInputName"].Text;
        var desc = state["changeInputDesc"].Text;
        Set("changeInputShow", false);
        if (changeCb is not null)
            changeCb(state["changeInputNameShow"].Flag ? name : desc);
        else
            changeMoreCb?.Invoke(name, desc);
    }
}
