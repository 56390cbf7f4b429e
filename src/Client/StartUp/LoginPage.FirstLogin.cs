namespace project.core.page;

using Hexmarch;
using Kiv;

// For a title that greets a new player of the game server: three lines of dialogue, then an identity and a name. Our title
// has no such panels; a new player chooses name and avatar in the profile.
public sealed partial class LoginPage
{
    private void BindFirstLogin()
    {
        Page.OnClick("nextGuide", NextLine);
        Page.OnClick("closeGuide", ShowIdentities);
        Page.OnClick("selectId", (string tab) => Set("identityTab", tab));
        Page.OnEvent("selectId", UIEvent.Join, (string identity) => Set("identity", identity));
        Page.OnClick("inputName", (string avatar) => Set("avatar", avatar));
        Page.OnChange("inputName", (string name) => Set("nickName", name));
        Page.OnEvent(
            "inputName",
            UIEvent.Refresh,
            () => Page.Trigger(SystemEvent.GenerateName, Localization.Instance.GetLanguageAbbreviation())
        );
        Page.Receive(SystemMessage.GenerateName, (Json generated) => Set("nickName", generated["nickname"]));
        Page.OnEvent("inputName", UIEvent.Back, ShowIdentities);
        Page.OnEvent("inputName", UIEvent.Confirm, SaveIdentity);
    }

    private void NextLine()
    {
        var index = state["guideIndex"].Int + 1;
        state["guideLast"] = index + 1 >= state["guideList"].Count;
        Set("guideIndex", index);
    }

    private void ShowIdentities()
    {
        state.With("guideShow", false).With("nameSelectShow", false);
        Set("idSelectShow", true);
    }

    private void SaveIdentity()
    {
        if (!state["nickName"].Exists)
            return;
        Page.Trigger(SystemEvent.ChangeName, state["nickName"].Text);
        Page.Trigger(SystemEvent.ChangeAvatar, state["avatar"].Text);
    }
}
