namespace Hexmarch;

/// <summary>
/// Who has a step in the frame, in the order in which they came to be shown. Components without such hooks are not in
/// here and cost nothing.
/// </summary>
internal sealed class ComponentSteps
{
    public void Enter(Component component) => throw new NotImplementedException();
    public void Start() => throw new NotImplementedException();
    public void EachFrame() => throw new NotImplementedException();
    public void EachLateFrame() => throw new NotImplementedException();
}
