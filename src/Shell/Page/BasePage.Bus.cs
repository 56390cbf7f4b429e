/*
 * Looks up handlers by id and by delegate type in two separate registries, and calls at most one
 * of them at once, on the caller's thread. On and Receive both store through Bind; Trigger and
 * Send fetch the handler for exactly their own value type and do nothing if there is none. An id
 * bound while a global component registers becomes global, so Destroy keeps its entry. An
 * exception from a handler reaches the caller, as these calls do not go through Guard.
 */
namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;

/// <summary>
/// The page's bus: requests by id (raised with Trigger, handled with On) and messages to the page (Send, Receive).
/// </summary>
public sealed partial class BasePage
{
    private readonly Registry<SystemValue, Handlers> requests;
    private readonly Registry<SystemValue, Handlers> messages;

    /// <summary>
    /// The registries read _registeringGlobal from the page on every lookup, and a field
    /// initializer cannot pass this, so they are made here.
    /// </summary>
    public BasePage()
    {
        requests = new(this);
        messages = new(this);
        actions = new(this);
    }

    /// <summary>
    /// True once the id has an entry, whatever value types it has handlers for. The indexer makes
    /// an empty entry on a miss, so a Trigger of an unbound id turns this true as well.
    /// </summary>
    public bool IsOn(SystemValue id) => requests.Has(id);

    public bool IsReceive(SystemValue id) => messages.Has(id);

    public void On(SystemValue id, Action handler) => Bind(requests, id, handler);

    public void On(SystemValue id, Action<string> handler) => Bind(requests, id, handler);

    public void On(SystemValue id, Action<bool> handler) => Bind(requests, id, handler);

    public void On(SystemValue id, Action<float> handler) => Bind(requests, id, handler);

    public void On(SystemValue id, Action<int> handler) => Bind(requests, id, handler);

    public void On(SystemValue id, Action<Json> handler) => Bind(requests, id, handler);

    public void On(SystemValue id, Action<SceneObject> handler) => Bind(requests, id, handler);

    public void On(SystemValue id, Action<object?> handler) => Bind(requests, id, handler);

    public void Receive(SystemValue id, Action handler) => Bind(messages, id, handler);

    public void Receive(SystemValue id, Action<string> handler) => Bind(messages, id, handler);

    public void Receive(SystemValue id, Action<bool> handler) => Bind(messages, id, handler);

    public void Receive(SystemValue id, Action<float> handler) => Bind(messages, id, handler);

    public void Receive(SystemValue id, Action<int> handler) => Bind(messages, id, handler);

    public void Receive(SystemValue id, Action<Json> handler) => Bind(messages, id, handler);

    public void Receive(SystemValue id, Action<SceneObject> handler) => Bind(messages, id, handler);

    public void Receive(SystemValue id, Action<object?> handler) => Bind(messages, id, handler);

    public void Trigger(SystemValue id) => requests[id].Get<Action>()?.Invoke();

    public void Trigger(SystemValue id, string value) => requests[id].Get<Action<string>>()?.Invoke(value);

    public void Trigger(SystemValue id, bool value) => requests[id].Get<Action<bool>>()?.Invoke(value);

    public void Trigger(SystemValue id, float value) => requests[id].Get<Action<float>>()?.Invoke(value);

    public void Trigger(SystemValue id, int value) => requests[id].Get<Action<int>>()?.Invoke(value);

    public void Trigger(SystemValue id, Json value) => requests[id].Get<Action<Json>>()?.Invoke(value);

    public void Trigger(SystemValue id, SceneObject value) => requests[id].Get<Action<SceneObject>>()?.Invoke(value);

    /// <summary>
    /// A value typed as object finds only the handler of object, even when it holds a string.
    /// </summary>
    public void Trigger(SystemValue id, object? value) => requests[id].Get<Action<object?>>()?.Invoke(value);

    public void Send(SystemValue id) => messages[id].Get<Action>()?.Invoke();

    public void Send(SystemValue id, string value) => messages[id].Get<Action<string>>()?.Invoke(value);

    public void Send(SystemValue id, bool value) => messages[id].Get<Action<bool>>()?.Invoke(value);

    public void Send(SystemValue id, float value) => messages[id].Get<Action<float>>()?.Invoke(value);

    public void Send(SystemValue id, int value) => messages[id].Get<Action<int>>()?.Invoke(value);

    public void Send(SystemValue id, Json value) => messages[id].Get<Action<Json>>()?.Invoke(value);

    public void Send(SystemValue id, SceneObject value) => messages[id].Get<Action<SceneObject>>()?.Invoke(value);

    public void Send(SystemValue id, object? value) => messages[id].Get<Action<object?>>()?.Invoke(value);

    private void Bind<T>(Registry<SystemValue, Handlers> bus, SystemValue id, T handler)
        where T : Delegate
    {
        // _isBeginning holds from Destroy to the next Update, so only bindings made in that span
        // are checked. IsGlobal stands before the indexer, so the check itself adds no entry. The
        // error is only logged, and the binding goes ahead.
        if (_isBeginning && !_registeringGlobal && bus.IsGlobal(id) && bus[id].Get<T>() is not null)
            PlatformLog.Error($"the scene takes {id} from a global component, for the whole run");
        // While _registeringGlobal is set, this lookup also marks the id as global. The mark stays
        // when a scene replaces the handler, so KeepGlobal then keeps the scene's handler.
        bus[id].Set(handler);
    }
}
