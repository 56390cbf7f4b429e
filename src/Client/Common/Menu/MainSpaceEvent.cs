namespace Game.Spaces;

using Kiv;
using static Kiv.SystemValue;

/// <summary>What the main menu asks of its stage. Each "Show" brings a model's name: see <see cref="StageSkin"/>.</summary>
public class MainSpaceEvent : SystemEvent
{
    public static readonly SystemValue ShowCharacter = Gain;
    public static readonly SystemValue ShowCharacterSkin = Gain;
    public static readonly SystemValue HideCharacterSkin = Gain;
    public static readonly SystemValue ShowUnit = Gain;
    public static readonly SystemValue HideUnit = Gain;
    public static readonly SystemValue ShowBuild = Gain;
    public static readonly SystemValue HideBuild = Gain;
    public static readonly SystemValue ShowHero = Gain;
    public static readonly SystemValue HideHero = Gain;
    public static readonly SystemValue ShowHeroSkin = Gain;
    public static readonly SystemValue HideHeroSkin = Gain;
}

/// <summary>The stage has no news for the page.</summary>
public class MainSpaceMessage : SystemMessage;
