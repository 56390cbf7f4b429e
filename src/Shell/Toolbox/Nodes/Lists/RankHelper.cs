namespace Kiv;

using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>A medal for the first three ranks, the number for all others.</summary>
public class RankHelper : NodeHelper
{
    public SceneObject? first;
    public SceneObject? second;
    public SceneObject? thrid;
    public Text? text;

    public override BindDataType bindDataType => BindDataType.Int;

    public override void BindData(int value)
    {
        first?.Active = value == 1;
        second?.Active = value == 2;
        thrid?.Active = value == 3;
        text?.SceneObject.Active = value is < 1 or > 3;
        text?.Content = $"{value}";
    }
}
