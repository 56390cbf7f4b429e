namespace Kiv;

/// <summary>Binds its children only while the comparison holds; otherwise they keep their last values.</summary>
public class SatisfyHelper : CompareHelper
{
    public override void Show() => SetChildData(data);
}
