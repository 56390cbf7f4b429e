namespace project.core.component;

using Game.Spaces;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;
using project.core.request;
using project.core.view;

// Feedback, gift codes, sharing, links and leaving the game.
public sealed partial class CommonComponent
{
    /// <summary>Empty when the build has no chat group.</summary>
    private static string ChatGroupAddress =>
        SettingsAsset.Load<LinkSettings>().chatGroupPrefix is { Length: > 0 } prefix
            ? prefix + Manager.settings.qqGroupKey
            : "";

    private void InitFeedbackEvents()
    {
        Page.OnClick(Keys.ShowFeedback, OpenFeedback);
        OnDismiss(Keys.ShowFeedback, Keys.FeedbackShow);
        Page.OnChange(Keys.ChangeFeedbackContent, (string text) => Set(Keys.FeedbackContent, text));
        Page.OnChange(Keys.ChangeFeedbackEmail, (string text) => Set(Keys.FeedbackEmail, text));
        Page.OnClick(Keys.SeedFeedback, SendFeedback);
    }

    private void InitMiscEvents()
    {
        Page.OnClick(Keys.Share, ShareScreenshot);
        Page.OnClick(Keys.ShowLog, () => Set(Keys.LogShow, true));
        OnDismiss(Keys.ShowLog, Keys.LogShow);
        Page.OnClick(Keys.ChangeLogType, (string type) => Set(Keys.LogType, type));

        Page.OnClick(Keys.ShowRedemptionCode, () => OpenChoice(Keys.RedemptionCodeShow, Keys.RedemptionCodeText));
        Page.OnChange(Keys.ShowRedemptionCode, (string code) => Set(Keys.RedemptionCodeText, code));
        Page.OnEvent(Keys.ShowRedemptionCode, UIEvent.Confirm, RedeemCode);
        OnDismiss(Keys.ShowRedemptionCode, Keys.RedemptionCodeShow, canCancel: true);

        Page.OnClick(Keys.Quit, AskToQuit);
        Page.Receive(CoreSystemMessage.GameBack, AskToQuit);
        Page.OnClick(Keys.AddQQGroup, () => App.OpenLink(ChatGroupAddress));
        Page.OnClick(Keys.JumpTapTap, (string sceneId) => Page.Trigger(SystemEvent.JumpOut, sceneId));

        Page.OnClick(Keys.RefreshUser, () => RefreshUser());
        Page.OnEvent(
            Keys.RefreshUser,
            UIEvent.Sync,
            () => Ask("同步信息标题", "同步信息内容", () => Page.Trigger(SystemEvent.SyncInfo))
        );
        Page.Receive(SystemMessage.SyncInfoSuccess, () => RefreshUser(() => Toast.Info("同步成功")));
        Page.Receive(SystemMessage.RefreshUserData, () => RefreshUser());
        Page.Receive(SystemMessage.LoadRecord, (Json record) => loadCb?.Invoke(record));
        Page.Receive(SystemMessage.SaveRecord, (bool success) => LogSave(success));
    }

    private void AskToQuit()
    {
        // A page with unsaved work asks its own question.
        if (App.MayClose?.Invoke() == false)
            return;
        Ask("离开确认标题", "离开确认描述", () => App.Quit());
        // Nothing is lost, so Enter says yes.
        state[Keys.ModalHarmless] = true;
    }

    private void OpenFeedback()
    {
        if (Project.Single)
        {
            Toast.Info("体验版暂不支持");
            return;
        }
        state[Keys.FeedbackEmail] = "";
        OpenChoice(Keys.FeedbackShow, Keys.FeedbackContent);
    }

    private void SendFeedback()
    {
        var email = state[Keys.FeedbackEmail].Text;
        var content = state[Keys.FeedbackContent].Text;
        if (email == "")
        {
            Toast.Warn("请输入邮箱");
            return;
        }
        if (content == "")
        {
            Toast.Warn("请输入反馈");
            return;
        }
        Page.Trigger(SystemEvent.Feedback, Json.Object().With("content", content).With("email", email).ToString());
        Toast.Info("FEEDBACK_ON_ITS_WAY");
        // The text stays: the server may refuse it, and then the form opens again.
        Set(Keys.FeedbackShow, false);
    }

    private void ShareScreenshot() =>
        Center.CaptureScreenshot(
            "ScreenShot",
            $"{DateTools.GetNowTime()}.png",
            (success, path) =>
            {
                if (success)
                {
                    Page.Trigger(
                        SystemEvent.ShareLocal,
                        Json.Object().With("title", "").With("image", path).With("description", "")
                    );
                }
            }
        );

    /// <summary>The profile grants the rewards and shows them; the request layer says why a code was refused.</summary>
    private void RedeemCode() =>
        CoreRequest.ValidRedemptionCode(
            state[Keys.RedemptionCodeText].Text.Trim(),
            _ => Set(Keys.RedemptionCodeShow, false)
        );

    private static void LogSave(bool success)
    {
        if (success)
            PlatformLog.Info("[CommonComponent] 保存成功");
        else
            PlatformLog.Warning("[CommonComponent] 保存失败，下次会重试");
    }
}
