namespace project.core.component;

using project.game.view;

/// <summary>
/// The settings of battles, each with its default. A line here shows it in the menu and in the battle, stores it on the
/// device, and lets code read it with <see cref="CommonComponent.GetSetting"/> and templates as
/// <c>/common.gameSettingInfo.KEY</c>.
/// </summary>
public static class BattleSettings
{
    private const string Flag = "bool",
        Choice = "string";

    public static readonly SettingItem[] All =
    [
        new("goToShow", "SETTING_GO_TO", Flag) { BoolValue = true },
        new("deployShow", "SETTING_DEPLOY", Flag) { BoolValue = true },
        new("handleShow", "SETTING_HANDLE", Flag) { BoolValue = true },
        new("deployHandle", "SETTING_DEPLOY_HANDLE", Choice)
        {
            StringValue = "switch",
            Options = [new("SETTING_DEPLOY_SWITCH", "switch"), new("SETTING_DEPLOY_TAP", "tap")],
        },
        new("levelUpShow", "SETTING_LEVEL_UP", Choice)
        {
            StringValue = "next",
            Options = [new("SETTING_LEVEL_UP_NOW", "now"), new("SETTING_LEVEL_UP_NEXT", "next")],
        },
    ];

    /// <summary>The settings with the player's values.</summary>
    public static IEnumerable<SettingItem> Read(CommonComponent common) =>
        All.Select(setting =>
            setting with
            {
                BoolValue = common.GetSetting(setting.Key).Flag,
                StringValue = common.GetSetting(setting.Key).Text,
            }
        );
}
