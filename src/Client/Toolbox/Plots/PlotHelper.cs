namespace Game.Scripts.Helper;

using Kiv;

/// <summary>Hears that a scene of a plot is over or skipped.</summary>
public interface PlotItemNotice
{
    void Jump();
    void Next();
}

/// <summary>Plays the scenes of a story in their order whenever its flag comes on, then raises <see cref="UIEvent.End"/>.</summary>
public class PlotHelper : NodeHelper, PlotItemNotice
{
    private bool _flag;
    private int _nextScene;
    private PlotItemHelper? _scene;

    public List<PlotItemHelper> details = [];

    public override BindDataType bindDataType => BindDataType.Bool;
    public override IEnumerable<NodeAction> Actions => [UIEvent.End, UIEvent.Cancel];

    public override void BindData(bool value)
    {
        if (_flag == value)
            return;
        _flag = value;
        if (!value)
            return;
        _nextScene = 0;
        SceneObject.Active = true;
        Next();
    }

    public void Next()
    {
        _scene?.SetData(false);
        _scene?.SceneObject.Active = false;
        _scene = details.ElementAtOrDefault(_nextScene);
        if (_scene is null)
        {
            SceneObject.Active = false;
            Emit(UIEvent.End);
            return;
        }
        // Before the scene starts: one without steps ends at once and asks for the next.
        _nextScene++;
        _scene.Set(this);
        _scene.SetData(true);
    }

    /// <summary>Passes over all following scenes that may be skipped.</summary>
    public void Jump()
    {
        while (_nextScene < details.Count && details[_nextScene].allowJump)
            _nextScene++;
        Next();
    }

    public void Cancel() => Emit(UIEvent.Cancel);
}
