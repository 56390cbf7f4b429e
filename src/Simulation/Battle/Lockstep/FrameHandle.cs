namespace Core;

/// <summary>
/// The callbacks of the frame module into its match core. A command list holds one frame's commands in the order in
/// which they are applied. A command is [client id, command index, player id, command code, arguments or null, result
/// text].
/// </summary>
public interface FrameHandle
{
    /// <summary>
    /// Called after the frame's commands and before its logic step. The core records and relays the frame here.
    /// </summary>
    void Frame(int frame, object?[] data);

    /// <summary>Called after the frame's logic step, except for frames advanced directly.</summary>
    void FrameFinish(int frame);

    /// <summary>Submits a local command. The frame module itself never calls this.</summary>
    void HandleAction(object?[] data, Action<string>? result);

    /// <summary>Reports a command's result: empty on success, otherwise the message for the player.</summary>
    void HandleResult(object?[] data, string result);
}
