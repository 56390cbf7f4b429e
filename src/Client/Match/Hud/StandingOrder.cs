namespace project.game.component;

using Hexmarch;
using Kiv;

/// <summary>A standing order as the HUD offers it, and what it would do in a building.</summary>
/// <param name="Mode">"timer", "number" or "retain"</param>
/// <param name="Value">a share in percent, the size of a batch, or the troops that stay</param>
public readonly record struct StandingOrder(string Mode, int Value)
{
    public const string Timer = "timer";
    public const string Number = "number";
    public const string Retain = "retain";

    public const int Full = StandingOrderSettings.Full;

    /// <summary>The four values that are offered for each mode.</summary>
    public static readonly IReadOnlyDictionary<string, int[]> Choices = ChoicesOf(
        SettingsAsset.Load<StandingOrderSettings>()
    );

    public static StandingOrder Of(AutoOrder order) => new($"{order.Type}".ToLowerInvariant(), order.Value);

    /// <summary>What the order bar has chosen.</summary>
    public static StandingOrder ChosenIn(Json hud)
    {
        var mode = hud[OrderBar.DEPLOY_HANDLE_MODEL].Text;
        var value = mode switch
        {
            Timer => hud[OrderBar.DEPLOY_TIMER_VALUE].Int,
            Number => hud[OrderBar.DEPLOY_NUMBER_VALUE].Int,
            Retain => hud[OrderBar.DEPLOY_RETAIN_VALUE].Int,
            _ => 0,
        };
        return new(mode, value);
    }

    /// <summary>A value that was chosen in an earlier match. One that is no longer offered becomes what now stands in its place.</summary>
    public static int FindOffered(string mode, int value, int otherwise)
    {
        var offered = Choices[mode];
        if (offered.Contains(value))
            return value;
        var before = Array.IndexOf(ChoicesOf(new())[mode], value);
        return offered[before < 0 ? otherwise : before];
    }

    /// <summary>No building makes more troops than it has room for, so an order that waits for more sends nobody.</summary>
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
            (Retain, _) => Texts.Translate("HUD_ORDER_RETAIN", Value),
            (Number, Full) => Texts.Translate("HUD_ORDER_FULL"),
            (Number, _) => Texts.Translate("HUD_ORDER_NUMBER", Value),
            _ => Texts.Translate("HUD_ORDER_TIMER", Value),
        };

    public static string DescribeTooSmall(int room) => Texts.Translate("HUD_ORDER_TOO_SMALL", room);

    private static Dictionary<string, int[]> ChoicesOf(StandingOrderSettings settings) =>
        new()
        {
            [Timer] = settings.timer,
            [Number] = settings.number,
            [Retain] = settings.retain,
        };
}
