namespace Kiv;

using Hexmarch;

/// <summary>Binds a value to a control and reports the control's changes.</summary>
public abstract class ControlHelper : NodeHelper
{
    private bool _isBinding;

    /// <summary>Reports only what the player changes, and not what binding does to the control.</summary>
    public bool quiet;

    public override IEnumerable<NodeAction> Actions => [NodeAction.Change];

    protected bool Reports => !(quiet && _isBinding);

    public override void SetData(Json json)
    {
        _isBinding = true;
        try
        {
            SetUpControl(json);
            base.SetData(json);
        }
        finally
        {
            _isBinding = false;
        }
    }

    /// <summary>Gives the control its range or its options, before it gets the value.</summary>
    protected virtual void SetUpControl(Json json) { }
}
