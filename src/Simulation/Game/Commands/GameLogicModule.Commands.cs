namespace Game;

/// <summary>Every command of every side comes in here, in the same order on every peer.</summary>
public partial class GameLogicModule
{
    /// <summary>A form that cannot be read is no command.</summary>
    public override string HandleAction(object?[] data) => PlayerAction.FromFrame(data) is { } action ? HandleGameAction(action) : "";

    /// <summary>Empty when it worked, else what the player reads. Never throws.</summary>
    public string HandleGameAction(PlayerAction action) => throw NotBuilt();
}
