namespace Game.Spaces;

using Kiv;
using project.core.request;

/// <summary>The interface side of the battle scene.</summary>
public class SingleSpace : CoreUISpace
{
    private PlayGameSpace Match => (PlayGameSpace)gameSpace;

    /// <summary>The match core is made here, before the page: the HUD subscribes to it in its constructor.</summary>
    public override void Init()
    {
        LogTools.Action("SingleSpace Init");
        gameSpace.Init();
        if (CoreRequest.CoreApi.IsLogin())
            gameSpace.StartRender();
    }

    public override void InitAfter()
    {
        OnPage();
        Page.On(SingleSystemEvent.FastEnd, Match.FastEnd);
        Page.On(SingleSystemEvent.Error, (string reason) => Match.OnError(reason));
        Page.On(SingleSystemEvent.Forfeit, Match.Forfeit);
        Page.On(SingleSystemEvent.LocalStop, Match.LocalStop);
    }

    /// <summary>In a running battle Escape leads to its menu. Only while the map loads does it lead out of the program.</summary>
    public override void ScreenBack()
    {
        var isLoaded = Page.state["mapType"].Text != "";
        if (!isLoaded)
            base.ScreenBack();
        else if (Page.state["main"].Flag && Page.state["startGame"].Flag)
            Page.Send(SingleSystemMessage.Escape);
    }
}
