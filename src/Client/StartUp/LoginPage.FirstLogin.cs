namespace project.core.page;

using Hexmarch;
using Kiv;

// For a title that greets a new player of the game server: three lines of dialogue, then an identity and a name. Our title
// has no such panels; a new player chooses name and avatar in the profile.
public sealed partial class LoginPage
{
    private void BindFirstLogin()
    {
        Page.OnClick(Keys.NextGuide, NextLine);
        Page.OnClick(Keys.CloseGuide, ShowIdentities);
        Page.OnClick(Keys.SelectId, (string tab) => Set(Keys.IdentityTab, tab));
        Page.OnEvent(Keys.SelectId, UIEvent.Join, (string identity) => Set(Keys.Identity, identity));
        Page.OnClick(Keys.InputName, (string avatar) => Set(Keys.Avatar, avatar));
        Page.OnChange(Keys.InputName, (string name) => Set(Keys.NickName, name));
        Page.OnEvent(
            Keys.InputName,
            UIEvent.Refresh,
            () => Page.Trigger(SystemEvent.GenerateName, Localization.Instance.GetLanguageAbbreviation())
        );
        Page.Receive(SystemMessage.GenerateName, (Json generated) => Set(Keys.NickName, generated["nickname"]));
        Page.OnEvent(Keys.InputName, UIEvent.Back, ShowIdentities);
        Page.OnEvent(Keys.InputName, UIEvent.Confirm, SaveIdentity);
    }

    private void NextLine()
    {
        var index = state[Keys.GuideIndex].Int + 1;
        state[Keys.GuideLast] = index + 1 >= state[Keys.GuideList].Count;
        Set(Keys.GuideIndex, index);
    }

    private void ShowIdentities()
    {
        state.With(Keys.GuideShow, false).With(Keys.NameSelectShow, false);
        Set(Keys.IdSelectShow, true);
    }

    private void SaveIdentity()
    {
        if (!state[Keys.NickName].Exists)
            return;
        Page.Trigger(SystemEvent.ChangeName, state[Keys.NickName].Text);
        Page.Trigger(SystemEvent.ChangeAvatar, state[Keys.Avatar].Text);
    }
}
