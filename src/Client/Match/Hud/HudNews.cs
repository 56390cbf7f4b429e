namespace project.game.component;

using global::Core.Defines;
using Hexmarch;
using Kiv;
using project.core.view;
using project.game.define;
using project.game.request;

/// <summary>What floats up over the dock when the player gains something, and who has taken what below the minimap.</summary>
public sealed class HudNews : HudPart
{
    [StateKey]
    private const string CHANGE_MESSAGE_SCORE_LIST = "changeMessageScoreList",
        CHANGE_MESSAGE_EXP_LIST = "changeMessageExpList",
        CHANGE_MESSAGE_GOLD_LIST = "changeMessageGoldList",
        EVENT_MESSAGE_LIST = "eventMessageList",
        TOUCH_THRESHOLD_LIST = "touchThresholdList";

    /// <summary>In a line of news: what both sides are to the player, for whoever prefers these colours.</summary>
    [StateKey]
    private const string ORIGIN_RELATION = "originRelation",
        TARGET_RELATION = "targetRelation";

    public const string REFRESH_EVENT = "refreshEvent";

    /// <summary>
    /// The HUD empties the message lists as it shows them. While it is hidden, only the latest are kept.
    /// </summary>
    private const int MostNews = 20;

    /// <summary>Experience and score come with every hit. They are added up for so long, and shown as one number.</summary>
    private const float GainSeconds = 0.7f;

    /// <summary>The gains without a cell that wait to be shown, by their list.</summary>
    private readonly Dictionary<string, int> _gainSums = [];

    public HudNews(HandleComponent hud)
        : base(hud)
    {
        State
            .With(CHANGE_MESSAGE_SCORE_LIST, Json.List())
            .With(CHANGE_MESSAGE_EXP_LIST, Json.List())
            .With(CHANGE_MESSAGE_GOLD_LIST, Json.List())
            .With(EVENT_MESSAGE_LIST, Json.List())
            .With(TOUCH_THRESHOLD_LIST, Json.List());
        PlayerRequest.OnChangeMessage(WhileAlive<Json>(OnGain));
        PlayerRequest.OnEventMessage(WhileAlive<Json>(OnEvent));
    }

    /// <summary>Forgets the captures and kills that have not been shown yet.</summary>
    protected internal override void OnCaughtUp() => Set(EVENT_MESSAGE_LIST, Json.List());

    private void OnGain(Json gain)
    {
        if (Hud.IsCatchingUp || State[Overview.SHOW_MODE].Text != Overview.DefaultView)
            return;
        // The card hand shows changes of gold itself.
        var list = gain[ChangeMessageInfo.Type].Text switch
        {
            "score" => CHANGE_MESSAGE_SCORE_LIST,
            "exp" => CHANGE_MESSAGE_EXP_LIST,
            "gold" when Tables.MapConfig?.ItemCardMode != true => CHANGE_MESSAGE_GOLD_LIST,
            _ => null,
        };
        if (list is null)
            return;
        if (gain[ChangeMessageInfo.Position].Text != "")
            Add(list, gain, HandleComponent.REFRESH_VALUE);
        else if (_gainSums.TryAdd(list, gain[ChangeMessageInfo.Value].Int))
            ShowSumLater(list, gain);
        else
            _gainSums[list] += gain[ChangeMessageInfo.Value].Int;
    }

    private void ShowSumLater(string list, Json firstGain)
    {
        var show = WhileAlive<Json>(gain =>
        {
            if (_gainSums.Remove(list, out var sum) && sum != 0)
                Add(list, gain.With(ChangeMessageInfo.Value, $"{sum:+0;-0}"), HandleComponent.REFRESH_VALUE);
        });
        GameCenter.single.WaitSeconds(GainSeconds, () => show(firstGain));
    }

    private void OnEvent(Json message)
    {
        _ = Enum.TryParse(message[EventMessageInfo.OriginColor].Text, out Identity origin);
        _ = Enum.TryParse(message[EventMessageInfo.TargetColor].Text, out Identity target);
        message[ORIGIN_RELATION] = $"{SideLook.RelationOf(origin)}";
        message[TARGET_RELATION] = $"{SideLook.RelationOf(target)}";
        Add(EVENT_MESSAGE_LIST, message, REFRESH_EVENT);
        var side = (int)origin;
        if (side == Game.Global.identity)
            return;
        var name = message[EventMessageInfo.Origin].Text;
        switch (message[EventMessageInfo.Type].Text)
        {
            case "leave":
                Hud.OnSurrender(side, name, true);
                break;
            case "giveUp":
                Hud.OnSurrender(side, name, false);
                break;
            // Armies may be on their way to the old one.
            case "moveBase" when !Hud.IsCatchingUp:
                Toast.Info(Texts.Translate("HUD_CAPITAL_MOVED", name));
                break;
        }
    }

    private void Add(string listKey, Json news, string refreshKey)
    {
        var list = State[listKey];
        list.Add(news);
        if (list.Count > MostNews)
            list.RemoveAt(0);
        Page.RefreshChildUI(refreshKey);
    }
}
