namespace Game.Spaces;

using Kiv;

/// <summary>What the world side of a map scene needs of its interface side.</summary>
public interface GameUiSpace
{
    BasePage Page { get; }

    /// <summary>The scene is ready for the first time.</summary>
    void Connect();

    /// <summary>It is ready once more.</summary>
    void Reconnect();
}
