namespace Kiv;

using Hexmarch.Engine;

public interface Logic
{
    bool IsActive();
    int GetIndex();
}

public interface ElementLogic
{
    void Init(Logic logic);
    void Destroy();
}

/// <summary>
/// A scene object that only carries behaviour: registered like an element, but without a skin or an entity.
/// </summary>
public class BaseLogic : Component, Logic
{
    public int index;
    public bool active;

    public bool IsActive() => active;

    public int GetIndex() => index;

    public void Init(int i)
    {
        index = i;
        active = true;
        Init();
    }

    public virtual void Init() { }

    /// <summary>Unlike an element, it goes back to the pool at once.</summary>
    public void Recovery()
    {
        if (!active)
            return;
        OnRecovery();
        active = false;
        OnDestroy();
    }

    protected virtual void OnRecovery() { }

    protected virtual void OnDestroy() => AiLogicService.single.DestroyLogic(this);

    protected override void WhenDestroyed() => OnDestroy();
}
