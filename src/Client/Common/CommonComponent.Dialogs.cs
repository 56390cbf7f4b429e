namespace project.core.component;

using Hexmarch;
using Kiv;
using project.core.view;

// The shared dialogs. Titles and descriptions are text keys or ready texts. Each dialog remembers one callback, which runs
// after it has closed, so that the callback may open it again.
public sealed partial class CommonComponent
{
    private static readonly string[] PanelFlags =
    [
        Keys.TipsShow,
        Keys.ConfirmShow,
        Keys.ModalShow,
        Keys.NumberShow,
        Keys.ChangeInputShow,
        Keys.SettingShow,
        Keys.LanguageShow,
        Keys.CountryShow,
        Keys.GameSettingShow,
        Keys.LoginCodeShow,
        Keys.LogoutShow,
        Keys.UserInfoShow,
        Keys.ChangeNameModal,
        Keys.ChangeAvatarModal,
        Keys.FeedbackShow,
        Keys.RedemptionCodeShow,
        Keys.LogShow,
        Keys.IsWaiting,
    ];

    /// <summary>The controller of the scene whose panels are open.</summary>
    private NodePage? _scenePage;
    private Action? confirmAction;
    private Action<bool>? modalAction;
    private Action<int>? numberCb;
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
        state[Keys.ModalConsume] = consume;
        state[Keys.ModalHarmless] = false;
        state[Keys.ModalOk] = !consume.Exists || consume["ok"].Flag;
        OpenDialog("modal", title, desc);
    }

    public void Number(int n, int min, int max, Action<int>? cb)
    {
        numberCb = cb;
        state.With(Keys.Number, n).With(Keys.MinNumber, min).With(Keys.MaxNumber, max);
        Set(Keys.NumberShow, true);
    }

    public void InputName(string title, string name, Action<string>? cb) => OpenInput(title, name, null, cb, null);

    public void InputDesc(string title, string desc, Action<string>? cb) => OpenInput(title, null, desc, cb, null);

    public void InputNameAndDesc(string title, string name, string desc, Action<string, string>? cb) =>
        OpenInput(title, name, desc, null, cb);

    public void ShowReward(Json list) => RewardDialog.Show(list);

    private void InitDialogEvents()
    {
        Page.OnChange(Keys.ShowTips, (Json tip) => Tips(tip["title"].Text, tip["desc"].Text));
        OnDismiss(Keys.ShowTips, Keys.TipsShow);
        Page.OnEvent(Keys.ShowConfirm, UIEvent.Confirm, AnswerConfirm);
        Page.OnEvent(Keys.ShowModal, UIEvent.Confirm, () => CloseModal()?.Invoke(true));
        Page.OnEvent(Keys.ShowModal, UIEvent.Cancel, () => CloseModal()?.Invoke(false));
        Page.OnEvent(Keys.ShowModal, UIEvent.Close, () => CloseModal());
        Page.OnEvent(Keys.ShowReward, UIEvent.Close, () => Set(Keys.RewardList, Json.List()));

        Page.OnEvent(Keys.ChangeNumber, UIEvent.Add, () => Set(Keys.Number, state[Keys.Number].Int + 1));
        Page.OnEvent(Keys.ChangeNumber, UIEvent.Reduce, () => Set(Keys.Number, state[Keys.Number].Int - 1));
        Page.OnChange(Keys.ChangeNumber, (int number) => Set(Keys.Number, number));
        Page.OnEvent(Keys.ShowNumber, UIEvent.Confirm, AnswerNumber);
        OnDismiss(Keys.ShowNumber, Keys.NumberShow, canCancel: true);

        Page.OnChange(Keys.ChangeInput, (string field, string text) => EditInput(field, text));
        Page.OnEvent(Keys.ChangeInput, UIEvent.Confirm, AnswerInput);
        OnDismiss(Keys.ChangeInput, Keys.ChangeInputShow, canCancel: true);
    }

    /// <summary>An open question gets no answer.</summary>
    public void CloseAllPanels()
    {
        foreach (var flag in PanelFlags)
            state[flag] = false;
    }

    private void OpenDialog(string kind, string title, string desc)
    {
        state[kind + "Title"] = title;
        state[kind + "Desc"] = desc;
        Set(kind + "Show", true);
    }

    private void AnswerConfirm()
    {
        var action = confirmAction;
        confirmAction = null;
        Set(Keys.ConfirmShow, false);
        action?.Invoke();
    }

    private Action<bool>? CloseModal()
    {
        var action = modalAction;
        modalAction = null;
        Set(Keys.ModalShow, false);
        return action;
    }

    private void AnswerNumber()
    {
        // A dialog takes clicks while it fades out.
        if (!state[Keys.NumberShow].Flag)
            return;
        Set(Keys.NumberShow, false);
        numberCb?.Invoke(state[Keys.Number].Int);
    }

    /// <summary>A field whose text is null is not shown.</summary>
    private void OpenInput(string title, string? name, string? desc, Action<string>? one, Action<string, string>? both)
    {
        changeCb = one;
        changeMoreCb = both;
        state[Keys.ChangeInputTitle] = title;
        state[Keys.ChangeInputName] = name ?? "";
        state[Keys.ChangeInputDesc] = desc ?? "";
        state[Keys.ChangeInputNameShow] = name is not null;
        state[Keys.ChangeInputDescShow] = desc is not null;
        Set(Keys.ChangeInputShow, true);
    }

    private void EditInput(string field, string text)
    {
        if (field == "name")
            Set(Keys.ChangeInputName, text);
        else if (field == "desc")
            Set(Keys.ChangeInputDesc, text);
    }

    private void AnswerInput()
    {
        if (!state[Keys.ChangeInputShow].Flag)
            return;
        var name = state[Keys.ChangeInputName].Text;
        var desc = state[Keys.ChangeInputDesc].Text;
        Set(Keys.ChangeInputShow, false);
        if (changeCb is not null)
            changeCb(state[Keys.ChangeInputNameShow].Flag ? name : desc);
        else
            changeMoreCb?.Invoke(name, desc);
    }
}
