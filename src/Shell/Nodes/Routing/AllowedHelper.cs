namespace Kiv;

/// <summary>A node that acts only while its bound flag allows it.</summary>
public abstract class AllowedHelper : NodeHelper
{
    /// <summary>It acts while the flag is false.</summary>
    public bool invert;

    /// <summary>False before the first value.</summary>
    public bool allow { get; protected set; }

    public override BindDataType bindDataType => BindDataType.Bool;

    public override void BindData(bool value) => allow = value != invert;
}
