/*
 * Binds page events for feedback, redemption codes, sharing, the log, syncing and quitting, and
 * carries out those actions. The two Init methods register the handlers; typed text goes into the
 * component's state through Set, and the submit methods read it back under the same keys.
 * Feedback, sharing and syncing leave as SystemEvent triggers, while the outcomes of syncing,
 * loading and saving arrive as SystemMessage handlers.
 */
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

    /// <summary>
    /// SendFeedback reads the keys written here and OpenFeedback resets them, so a renamed key must
    /// change in all three.
    /// </summary>
    private void InitFeedbackEvents()
    {
        Page.OnClick("showFeedback", OpenFeedback);
        OnDismiss("showFeedback", "feedbackShow");
        Page.OnChange("changeFeedbackContent", (string text) => Set("feedbackContent", text));
        Page.OnChange("changeFeedbackEmail", (string text) => Set("feedbackEmail", text));
        Page.OnClick("seedFeedback", SendFeedback);
    }

    private void InitMiscEvents()
    {
        Page.OnClick("share", ShareScreenshot);
        Page.OnClick("showLog", () => Set("logShow", true));
        OnDismiss("showLog", "logShow");
        Page.OnClick("changeLogType", (string type) => Set("logType", type));

        Page.OnClick("showRedemptionCode", () => OpenChoice("redemptionCodeShow", "redemptionCodeText"));
        // Typing only stores the code; Confirm submits it through RedeemCode, which closes the
        // dialog from its request callback.
        Page.OnChange("showRedemptionCode", (string code) => Set("redemptionCodeText", code));
        Page.OnEvent("showRedemptionCode", UIEvent.Confirm, RedeemCode);
        OnDismiss("showRedemptionCode", "redemptionCodeShow", canCancel: true);

        // The button and the GameBack message share one confirmation, so neither quits directly.
        Page.OnClick("quit", AskToQuit);
        Page.Receive(CoreSystemMessage.GameBack, AskToQuit);
        Page.OnClick("addQQGroup", () => App.OpenLink(ChatGroupAddress));
        Page.OnClick("jumpTapTap", (string sceneId) => Page.Trigger(SystemEvent.JumpOut, sceneId));

        Page.OnClick("refreshUser", () => RefreshUser());
        // Sync is triggered only from the question's callback; SyncInfoSuccess later refreshes the
        // user, and the toast waits for that refresh.
        Page.OnEvent(
            "refreshUser",
            UIEvent.Sync,
            () => Ask("同步信息标题", "同步信息内容", () => Page.Trigger(SystemEvent.SyncInfo))
        );
        Page.Receive(SystemMessage.SyncInfoSuccess, () => RefreshUser(() => Toast.Info("同步成功")));
        Page.Receive(SystemMessage.RefreshUserData, () => RefreshUser());
        // While loadCb is null, an arriving record is dropped.
        Page.Receive(SystemMessage.LoadRecord, (Json record) => loadCb?.Invoke(record));
        Page.Receive(SystemMessage.SaveRecord, (bool success) => LogSave(success));
    }

    private void AskToQuit() => Ask("离开确认标题", "离开确认描述", () => App.Quit());

    private void OpenFeedback()
    {
        // Returns before any state is touched, so the dialog is not opened in this mode.
        if (Project.Single)
        {
            Toast.Info("体验版暂不支持");
            return;
        }
        state["feedbackEmail"] = "";
        OpenChoice("feedbackShow", "feedbackContent");
    }

    private void SendFeedback()
    {
        var email = state["feedbackEmail"].Text;
        var content = state["feedbackContent"].Text;
        if (email == "" || content == "")
        {
            // With both fields empty the email message wins; the content message needs a filled
            // email.
            Toast.Warn(email == "" ? "请输入邮箱" : "请输入反馈");
            return;
        }
        // Content and email are already in locals, so clearing the state below cannot change what
        // is sent. The thanks wait for no reply.
        Page.Trigger(SystemEvent.Feedback, Json.Object().With("content", content).With("email", email).ToString());
        Toast.Info("谢谢反馈");
        state.With("feedbackContent", "").With("feedbackEmail", "");
        Set("feedbackShow", false);
    }

    private void ShareScreenshot() =>
        Center.CaptureScreenshot(
            "ScreenShot",
            $"{DateTools.GetNowTime()}.png",
            (success, path) =>
            {
                // A failed capture raises no share event.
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
        CoreRequest.ValidRedemptionCode(state["redemptionCodeText"].Text.Trim(), _ => Set("redemptionCodeShow", false));

    private static void LogSave(bool success)
    {
        if (success)
            PlatformLog.Info("[CommonComponent] 保存成功");
        else
            PlatformLog.Warning("[CommonComponent] 保存失败，下次会重试");
    }
}
