namespace project.game.component;

using Hexmarch;

/// <summary>A standing order as the HUD offers it, and what it would do in a building.</summary>
/// <param name="Mode">"timer", "number" or "retain"</param>
/// <param name="Value">a share in percent, the size of a batch, or the troops that stay</param>
public readonly record struct StandingOrder(string Mode, int Value)
{
    public const string Timer = "timer";
    public const string Number = "number";
    public const string Retain = "retain";

    public const int Full = StandingOrderSettings.Full;

    /// <summary>What the order bar has chosen.</summary>
    public static StandingOrder ChosenIn(Json hud)
    {
        var mode = hud[HandleComponent.Keys.DeployHandleModel].Text;
        var value = mode switch
        {
            Timer => hud[HandleComponent.Keys.DeployTimerValue].Int,
            Number => hud[HandleComponent.Keys.DeployNumberValue].Int,
            Retain => hud[HandleComponent.Keys.DeployRetainValue].Int,
            _ => 0,
        };
        return new(mode, value);
    }

    /// <summary>No building holds more troops than it has room for, so an order that waits for more sends nobody.</summary>
    public bool SendsFrom(int room) =>
        Mode switch
        {
            Retain => room > Value,
            Number => Value == Full || room >= Value,
            _ => true,
        };

    public string Describe() =>
        (Mode, Value) switch
        {
            (Retain, 0) => Texts.Translate("HUD_ORDER_ALL"),
            (Retain, _) => Format("HUD_ORDER_RETAIN", Value),
            (Number, Full) => Texts.Translate("HUD_ORDER_FULL"),
            (Number, _) => Format("HUD_ORDER_NUMBER", Value),
            _ => Format("HUD_ORDER_TIMER", Value),
        };

    public static string DescribeTooSmall(int room) => Format("HUD_ORDER_TOO_SMALL", room);

    private static string Format(string key, int number) => string.Format(null, Texts.Translate(key), number);
}
