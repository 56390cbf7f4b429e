namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;
using Kiv.Ashwyrm;

/// <summary>
/// Keeps the backend's copy of the profile in step with the device. It compares the profile with what the backend is
/// known to hold and sends the differences in batches, as flat keys: "key" or "key.member", where null removes a
/// member. What fails is sent again with the next batch. Main thread only.
/// </summary>
public sealed partial class UpdateQueueManager : GameManager
{
    public static readonly UpdateQueueManager single = new();

    /// <summary>The backend's refusal when another device has loaded the profile since.</summary>
    public const string PlayedElsewhere = "profile_changed";

    /// <summary>With this many pending keys, a batch is sent without waiting for the interval.</summary>
    private const int SubmitAtOnce = 10;

    private readonly Json _pendingUpdates = Json.Object();
    private Json _lastSavedData = Json.Object();

    /// <summary>The account that the snapshot and the pending keys belong to.</summary>
    private string? _userId;

    /// <summary>Gets what the backend holds after each batch that it has stored.</summary>
    public Action<Json>? Stored { get; set; }

    /// <summary>The callbacks that the next submission answers.</summary>
    private Action<bool>? _submitCallback;
    private bool _isSubmitting;
    private bool _flushAfterSubmission;

    /// <summary>
    /// Another device has played, and its progress is not here yet. Asking for it makes this device the one that may change the
    /// profile, even if the answer is lost. So nothing is sent before it has come.
    /// </summary>
    private bool _isOutdated;
    private float _submitInterval = 5;
    private float _lastSubmitTime;

    /// <summary>
    /// Off for a player without an account: nothing is collected or sent, and callbacks receive true.
    /// </summary>
    public bool Enabled { get; set; } = true;

    public int GetPendingCount() => _pendingUpdates.Count;

    public bool HasPendingUpdates() => _pendingUpdates.Count > 0;

    public void SetSubmitInterval(float interval) => _submitInterval = interval;

    public void OnInit() => _lastSubmitTime = Stage.Clock.Time;

    public Task OnUpdate()
    {
        var isDue = Stage.Clock.Time - _lastSubmitTime >= _submitInterval;
        if (isDue && HasPendingUpdates() && !_isSubmitting)
            FlushUpdates(null);
        return Task.CompletedTask;
    }

    public void OnDestroy() => FlushUpdates(null);

    /// <summary>States what the backend holds for the account that is logged in, and drops what was pending.</summary>
    public void SetSnapshot(Json? data)
    {
        if (Enabled)
            Reset(data);
    }

    /// <summary>
    /// Queues every difference in the profile. The callback receives whether the backend stored them.
    /// </summary>
    public void CollectUpdates(Json? newData, Action<bool>? callback = null)
    {
        if (!Enabled)
        {
            callback?.Invoke(true);
            return;
        }
        if (newData is null)
            return;

        var changes = FindChanges(newData);
        foreach (var (key, value) in changes.Members)
            _pendingUpdates[key] = value.Copy();
        if (changes.Count > 0)
        {
            PlatformLog.Info(
                $"[UpdateQueueManager] 收集到 {changes.Count} 个变更，待提交队列共 {GetPendingCount()} 个"
            );
        }

        _submitCallback += callback;
        if (!HasPendingUpdates())
            AnswerWaiting(true);
        else if (GetPendingCount() >= SubmitAtOnce && !_isSubmitting)
            FlushUpdates(null);
    }

    public void QueueUpdate(string key, Json value) => UpdateKey(key, value, immediate: false);

    public void UpdateKey(string key, Json value, bool immediate = false)
    {
        if (!Enabled || key.Length == 0)
            return;
        _pendingUpdates[key] = value.Copy();
        if (immediate)
            FlushUpdates(null);
    }

    public void UpdateKeys(IReadOnlyDictionary<string, Json>? updates, bool immediate = false)
    {
        if (updates is not { Count: > 0 })
            return;
        foreach (var (key, value) in updates)
            QueueUpdate(key, value);
        if (immediate)
            FlushUpdates(null);
    }

    /// <summary>
    /// Sends what is pending now, or right after the batch in flight. True means that nothing of it is left to send.
    /// </summary>
    public void FlushUpdates(Action<bool>? callback)
    {
        if (!Enabled || !HasPendingUpdates())
        {
            callback?.Invoke(true);
            return;
        }
        _submitCallback += callback;

        // After a logout, one account's changes must not be sent with the next account's token.
        if (_userId is not null && _userId != Auth.UserId)
            AnswerWaiting(false);
        else if (_isSubmitting)
            _flushAfterSubmission = true;
        else
            Submit();
    }

    private void Reset(Json? data)
    {
        _lastSavedData = data is { IsObject: true } ? data.Copy() : Json.Object();
        _userId = Auth.UserId;
        _pendingUpdates.Clear();
        _isSubmitting = false;
        _flushAfterSubmission = false;
        _isOutdated = false;
        AnswerWaiting(false);
    }

    private void Submit()
    {
        _lastSubmitTime = Stage.Clock.Time;
        if (_isOutdated)
        {
            AskToLoad();
            return;
        }
        _isSubmitting = true;
        var snapshot = _lastSavedData;
        var batch = _pendingUpdates.Copy();
        var callback = TakeWaiting();
        PlatformLog.Info($"[UpdateQueueManager] 开始批量提交 {batch.Count} 个更新: {batch}");
        Auth.UpdateUserData(
            batch,
            (success, error) =>
            {
                // A login in between has replaced the snapshot; this answer says nothing about the new one.
                if (ReferenceEquals(snapshot, _lastSavedData))
                    EndSubmission(batch, success, error);
                callback?.Invoke(success);
            }
        );
    }

    private void EndSubmission(Json batch, bool success, string error)
    {
        var flushAgain = _flushAfterSubmission;
        _isSubmitting = false;
        _flushAfterSubmission = false;
        if (!success)
        {
            PlatformLog.Warning($"[UpdateQueueManager] 批量更新失败: {error}，将在下次重试");
            _isOutdated = error == PlayedElsewhere;
            if (_isOutdated)
                AskToLoad();
            else
                AnswerWaiting(false);
            return;
        }

        PlatformLog.Info("[UpdateQueueManager] 批量更新成功");
        foreach (var (key, value) in batch.Members)
        {
            Apply(_lastSavedData, key, value);
            if (AreEqual(_pendingUpdates[key], value))
                _pendingUpdates.Remove(key);
        }
        Stored?.Invoke(_lastSavedData);
        if (!HasPendingUpdates())
            AnswerWaiting(true);
        else if (flushAgain)
            FlushUpdates(null);
    }

    private void AskToLoad()
    {
        AnswerWaiting(false);
        Project.CurrentPage?.Send(SystemMessage.Error, PlayedElsewhere);
    }

    /// <summary>
    /// Compares with what the backend will hold once the pending keys have arrived, so that a value which changes back
    /// replaces its pending change.
    /// </summary>
    private Json FindChanges(Json newData)
    {
        var expected = _lastSavedData.Copy();
        foreach (var (key, value) in _pendingUpdates.Members)
            Apply(expected, key, value);

        var changes = Json.Object();
        foreach (var (key, value) in newData.Members)
        {
            var old = expected[key];

            // An object that is pending whole stays whole: a batch never holds both a key and one of its members.
            if (old.IsObject && value.IsObject && !_pendingUpdates.Has(key))
            {
                foreach (var member in value.Keys.Union(old.Keys))
                {
                    if (!AreEqual(old[member], value[member]))
                        changes[$"{key}.{member}"] = value[member];
                }
            }
            else if (!AreEqual(old, value))
            {
                changes[key] = value;
            }
        }
        return changes;
    }

    private static bool AreEqual(Json a, Json b) =>
        a.Exists && b.Exists ? a.ToString() == b.ToString() : a.Exists == b.Exists;

    private static void Apply(Json data, string flatKey, Json value)
    {
        if (flatKey.Split('.', 2) is not [var key, var member])
            data[flatKey] = value.Copy();
        else if (value.Exists)
            data.ObjectAt(key)[member] = value.Copy();
        else
            data.ObjectAt(key).Remove(member);
    }

    private void AnswerWaiting(bool success) => TakeWaiting()?.Invoke(success);

    private Action<bool>? TakeWaiting()
    {
        var waiting = _submitCallback;
        _submitCallback = null;
        return waiting;
    }
}
