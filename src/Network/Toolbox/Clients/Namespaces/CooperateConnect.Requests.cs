/*
 * Sends a map's requests from static methods that share the one Listener and its connection.
 * Requests without an answer go through Tell. Reads go through Read, which builds on AskNow and
 * hands the first item of the reply to the caller. RegisterAccount and Apply use Listener.Ask
 * instead, and ApplyManager looks at the raw result itself. Arguments are sent by position, so
 * their order in an array is part of the protocol, and a null map name goes out as an empty
 * string.
 */
namespace Kiv.Halvex.Logic;

using Kiv.Halvex.Network;

/// <summary>
/// The requests to a map's logic on the server. The forms that end in Sync answer on the main thread.
/// </summary>
public sealed partial class CooperateConnect
{
    /// <summary>
    /// The callback gets null after an error, which the player has been shown by then, and also
    /// when the first item of the reply is not an object array. Callers cannot tell the two apart.
    /// </summary>
    public static void RegisterAccount(int identity, Action<object?[]?> callback) =>
        Listener.Ask(
            CooperateEvent.RegisterAccount,
            [identity],
            reply => callback(reply[0] as object?[]),
            Reporting(_ => callback(null))
        );

    /// <summary>
    /// Passes no handler for a failure, so the callback given here runs on a reply alone.
    /// </summary>
    public static void Apply(string? mapNoId, int identity, Action<int> callback) =>
        Listener.Ask(CooperateEvent.ApplyAccount, [mapNoId ?? "", identity], reply => callback(reply.Int(0)));

    /// <summary>
    /// The five object arguments are packed with Wire.Encode before sending, while the map name and
    /// the time travel as plain values.
    /// </summary>
    public static void Operate(
        string? mapNoId,
        object? from,
        object? target,
        object? checkList,
        object? operateList,
        long time,
        object? operateEvent
    ) =>
        Tell(
            CooperateEvent.OperateData,
            [
                mapNoId ?? "",
                Wire.Encode(from),
                Wire.Encode(target),
                Wire.Encode(checkList),
                Wire.Encode(operateList),
                time,
                Wire.Encode(operateEvent),
            ]
        );

    /// <summary>
    /// The id is sent as it is, without Wire.Encode. After an error the callback does not run; see
    /// Read.
    /// </summary>
    public static void Get(string? mapNoId, byte type, object? id, Action<object?[]?> callback) =>
        Read(CooperateEvent.GetData, [mapNoId ?? "", type, id], onMainThread: false, callback);

    public static void GetSync(string? mapNoId, byte type, object? id, Action<object?[]?> callback) =>
        Read(CooperateEvent.GetData, [mapNoId ?? "", type, id], onMainThread: true, callback);

    public static void List(string? mapNoId, byte type, object? ids, Action<object?[]?> callback) =>
        Read(CooperateEvent.ListData, [mapNoId ?? "", type, ids], onMainThread: false, callback);

    public static void ListSync(string? mapNoId, byte type, object? ids, Action<object?[]?> callback) =>
        Read(CooperateEvent.ListData, [mapNoId ?? "", type, ids], onMainThread: true, callback);

    public static void GetPart(
        string? mapNoId,
        byte type,
        object? id,
        string[]? props,
        string[]? fields,
        Action<object?[]?> callback
    ) => Read(CooperateEvent.PartData, [mapNoId ?? "", type, id, props, fields], onMainThread: false, callback);

    /// <summary>
    /// Sends four arguments, with parts in the fourth place, where GetPart sends props and then
    /// fields as a fifth.
    /// </summary>
    public static void GetPartSync(
        string? mapNoId,
        byte type,
        object? id,
        string[]? parts,
        Action<object?[]?> callback
    ) => Read(CooperateEvent.PartData, [mapNoId ?? "", type, id, parts], onMainThread: true, callback);

    public static void Register(object? ids) => Tell(CooperateEvent.Register, [ids]);

    public static void UnRegister(object? ids) => Tell(CooperateEvent.UnRegister, [ids]);

    public static void AddSchedule(
        string? mapNoId,
        object? from,
        object? target,
        string key,
        byte schedule,
        long time,
        object? content,
        object?[]? param,
        int delay
    ) =>
        Tell(
            CooperateEvent.AddSchedule,
            [
                mapNoId ?? "",
                Wire.Encode(from),
                Wire.Encode(target),
                key,
                schedule,
                time,
                Wire.Encode(content),
                param,
                delay,
            ]
        );

    /// <summary>
    /// Null arrays are passed on as null here, whereas FinishTask replaces a null result by an
    /// empty one.
    /// </summary>
    public static void TaskDisp(int number, int[]? finish, int[]? fail) =>
        Tell(CooperateEvent.TaskDistttp, [number, finish, fail]);

    public static void GetTasks(int no, int[]? indexs) => Tell(CooperateEvent.GetTasks, [no, indexs]);

    /// <summary>
    /// The index names the task; TaskItem.Index carries such a number for tasks that came in
    /// through OnTask.
    /// </summary>
    public static void FinishTask(int index, byte[]? callback, bool success) =>
        Tell(CooperateEvent.FinishTask, [index, callback ?? [], success]);

    public static void AddTask(
        string? mapNoId,
        object? from,
        byte task,
        long time,
        object? content,
        object?[]? param,
        string uuid
    ) =>
        Tell(CooperateEvent.AddTask, [mapNoId ?? "", Wire.Encode(from), task, time, Wire.Encode(content), param, uuid]);

    /// <param name="callback">Gets the answer, or the error text.</param>
    public static void QueryMap(
        string? mapNoId,
        int accountId,
        int identity,
        byte query,
        object?[]? param,
        Action<object?> callback
    ) =>
        AskNow(
            CooperateEvent.QueryMap,
            [mapNoId ?? "", accountId, identity, query, param],
            reply => callback(reply[0]),
            Reporting(callback)
        );

    /// <summary>Fetches a new token for the feed.</summary>
    public static void RefreshAuth()
    {
        // An empty argument list is enough, as the request names neither map nor account. The
        // answer comes back to Answered below, not to the caller.
        AskNow(CooperateEvent.RefreshAuth, [], Answered, Listener.OnError);

        static void Answered(Items reply)
        {
            // A missing item or one that is not a string leaves the feed's token alone and is
            // reported as an error.
            if (reply.Optional(0) is string token)
                Feed.RefreshToken(token);
            else
                Listener.OnError("");
        }
    }

    /// <summary>
    /// Goes past AskNow, because the answer is judged by its presence: a result that is not null
    /// gives true, and null gives false. The error text is dropped, so nothing is shown to the
    /// player.
    /// </summary>
    public static void ApplyManager(int number, Action<bool> callback) =>
        Listener.n.EmitImmediate(
            (byte)CooperateEvent.ApplyManager,
            [number],
            needSync: false,
            (result, _) => callback(result is not null)
        );

    /// <param name="callback">Gets a map and true; after an error null and whether it was a timeout.</param>
    public static void IdleManager(Action<string?, bool> callback) =>
        AskNow(
            CooperateEvent.IdleManager,
            [],
            reply => callback(reply.Text(0), true),
            error => callback(null, error == Dravin.TimeoutError)
        );

    /// <summary>
    /// Without a callback the caller learns nothing of the outcome. The enum's numeric value is
    /// what identifies the request to the server.
    /// </summary>
    private static void Tell(CooperateEvent what, object?[] arguments) =>
        Listener.n.EmitImmediate((byte)what, arguments);

    /// <summary>
    /// Replying joins the two handlers into the one callback that EmitImmediate takes. Without
    /// onMainThread the handlers are not asked to run on the main thread, so callers must not count
    /// on it.
    /// </summary>
    private static void AskNow(
        CooperateEvent what,
        object?[] arguments,
        Action<Items> answered,
        Action<string> failed,
        bool onMainThread = false
    ) => Listener.n.EmitImmediate((byte)what, arguments, onMainThread, Replying(answered, failed));

    /// <summary>
    /// After an error Listener.OnError runs and the callback does not, so a caller that waits for
    /// its callback must allow for silence. A reply whose first item is not an object array does
    /// call back, with null.
    /// </summary>
    private static void Read(
        CooperateEvent what,
        object?[] arguments,
        bool onMainThread,
        Action<object?[]?> callback
    ) => AskNow(what, arguments, reply => callback(reply[0] as object?[]), Listener.OnError, onMainThread);

    /// <summary>Shows the error to the player, and then calls back.</summary>
    private static Action<string> Reporting(Action<string> callback) =>
        error =>
        {
            // The report comes first, so it is made even if the callback throws.
            Listener.OnError(error);
            callback(error);
        };
}
