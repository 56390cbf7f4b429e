/*
 * Walks a new player through the first login by sending the page's clicks and events, and reads
 * the result from the page state and from the requests that went out. The steps build on each
 * other, so their order matters.
 */
namespace Hexmarch.Tests;

using Kiv;
using project.core.page;

/// <summary>What a title may ask a new player.</summary>
public sealed class FirstLoginTests : NodeTest
{
    [Fact]
    public void ThreeLinesAreFollowedByAnIdentityANameAndAPicture()
    {
        List<string> asked = [];
        Page.On(SystemEvent.GenerateName, (string language) => asked.Add(language));
        Page.On(SystemEvent.ChangeName, (string name) => asked.Add(name));
        Page.On(SystemEvent.ChangeAvatar, (string avatar) => asked.Add(avatar));
        _ = new FirstLogin(Page);

        // The guide opens on the first of three lines, so the second click reaches the last one.
        Page.Click(FirstLogin.NEXT_GUIDE);
        Assert.False(Page.state["guideLast"].Flag);
        Page.Click(FirstLogin.NEXT_GUIDE);
        Assert.True(Page.state["guideLast"].Flag);
        Page.Click(FirstLogin.CLOSE_GUIDE);
        Assert.True(Page.state["idSelectShow"].Flag);
        Page.Event(FirstLogin.SELECT_ID, UIEvent.Join, "knight");
        Assert.Equal("knight", Page.state["identity"].Text);

        // Confirming without a name asks for nothing, and Refresh asks for one in the language
        // 'en'. After the last Confirm the name and then the picture have gone out.
        Page.Event(FirstLogin.INPUT_NAME, UIEvent.Confirm);
        Page.Event(FirstLogin.INPUT_NAME, UIEvent.Refresh);
        Page.Send(SystemMessage.GenerateName, Parse("{'nickname':'Mara'}"));
        Page.Click(FirstLogin.INPUT_NAME, "adult_7");
        Page.Event(FirstLogin.INPUT_NAME, UIEvent.Confirm);
        Assert.Equal(["en", "Mara", "adult_7"], asked);
    }
}
