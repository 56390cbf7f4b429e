namespace Core;

/// <summary>
/// What a match core does for its frame module. A command list holds the commands of one frame in the order in which
/// they are applied; a command is [client id, command index, player id, command code, arguments or nothing, result
/// text].
/// </summary>
public interface FrameHandle
{
    /// <summary>
    /// The frame's commands were applied, its logic step comes next: the place to record and relay it.
    /// </summary>
    void Frame(int frame, object?[] data);

    /// <summary>The frame's logic step is done. Frames advanced directly do not report this.</summary>
    void FrameFinish(int frame);

    /// <summary>A command given on this machine; the frame module itself never calls it.</summary>
    void HandleAction(object?[] data, Action<string>? result);

    /// <summary>A command was applied: empty when it worked, else what the player reads.</summary>
    void HandleResult(object?[] data, string result);
}
