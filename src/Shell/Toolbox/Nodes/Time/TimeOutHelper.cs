namespace Kiv;

/// <summary>Switches the warning of a <see cref="DateHelper"/> from outside.</summary>
public class TimeOutHelper : NodeHelper
{
    public DateHelper? date;
    public List<NodeHelper> list = [];

    public override BindDataType bindDataType => BindDataType.Bool;

    public override void BindData(bool value)
    {
        date?.soundType = value ? SoundType.TimeOut : SoundType.None;
        PassFlag(list, value);
    }
}
