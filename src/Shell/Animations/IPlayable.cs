namespace Kiv;

/// <summary>What a single animation and a group have in common.</summary>
public interface IPlayable
{
    void Play();

    void Forward();

    void Backward();

    /// <summary>Stops and shows the first value.</summary>
    void Restore();
}
