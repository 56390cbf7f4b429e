namespace Kiv;

using Hexmarch.Engine;

/// <summary>An animation player whose motions can name what follows them.</summary>
public class CustomAnimator : AnimationPlayer
{
    /// <summary>What <see cref="Continue"/> prefers.</summary>
    public string progressAnim = "";

    public void Next(string name) => Play(name);

    public void Continue(string name) => Play(progressAnim.Length > 0 ? progressAnim : name);

    public void Progress(string name) => progressAnim = name;
}
