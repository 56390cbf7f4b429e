namespace Core;

public interface IState
{
    void OnEnter();
    void OnUpdate(float deltaTime);
    void OnExit();
}

public abstract class StateBase : IState
{
    public virtual void OnEnter() { }

    public virtual void OnUpdate(float deltaTime) { }

    public virtual void OnExit() { }
}

/// <summary>A state with a reference to its owner.</summary>
public abstract class StateBase<T> : StateBase
{
    public T Owner { get; set; } = default!;

    public void SetOwner(T owner) => Owner = owner;
}

/// <summary>A finite state machine with keyed states.</summary>
public class FSM<TKey>
    where TKey : notnull
{
    private readonly Dictionary<TKey, IState> _states = [];

    /// <summary>
    /// Receives the previous and the new key. On the first change the previous key is the type's default.
    /// </summary>
    public event Action<TKey?, TKey>? OnStateChanged;

    /// <summary>Keeps its value when the current state is removed.</summary>
    public TKey? CurrentKey { get; private set; }
    public IState? CurrentState { get; private set; }

    public void AddState(TKey key, IState state)
    {
        ArgumentNullException.ThrowIfNull(state);
        _states[key] = state;
    }

    public IState? GetState(TKey key) => _states.GetValueOrDefault(key);

    public bool IsInState(TKey key) => CurrentState is not null && key.Equals(CurrentKey);

    public void RemoveState(TKey key)
    {
        if (IsInState(key))
            ExitCurrent();
        _states.Remove(key);
    }

    public void ChangeState(TKey key)
    {
        if (!_states.TryGetValue(key, out var next))
            throw new KeyNotFoundException($"State '{key}' not found");
        if (IsInState(key))
            return;
        var previousKey = CurrentKey;
        ExitCurrent();
        CurrentKey = key;
        CurrentState = next;
        next.OnEnter();
        OnStateChanged?.Invoke(previousKey, key);
    }

    public void Update(float deltaTime) => CurrentState?.OnUpdate(deltaTime);

    public void Clear()
    {
        ExitCurrent();
        _states.Clear();
    }

    private void ExitCurrent()
    {
        CurrentState?.OnExit();
        CurrentState = null;
    }
}

/// <summary>A state machine that passes its owner to every state.</summary>
public sealed class FSM<TKey, TOwner>(TOwner owner) : FSM<TKey>
    where TKey : notnull
{
    public void AddState(TKey key, StateBase<TOwner> state)
    {
        ArgumentNullException.ThrowIfNull(state);
        state.SetOwner(owner);
        base.AddState(key, state);
    }
}
