namespace Kiv.Halvex.Logic;

using Hexmarch;
using Kiv.Halvex.Network;

// The application's side of a shared map. Calls come on a receive thread.

public interface CooperateAccountListener
{
    /// <summary>The player has no account for shared maps yet.</summary>
    void OnRegister();
    void OnAccount(object?[] objects);
}

public interface CooperateRenderListener : ChessStatusListener
{
    /// <param name="block">Block size and gap.</param>
    void BindBlock(Vector2Int block);

    /// <param name="reconnect">The same map was entered again.</param>
    void OnReady(bool reconnect);
}

public interface CooperateNoticeListener
{
    void OnCreate(int accountId, byte type, object? id, object?[] obj);
    void OnUpdate(int accountId, byte type, object? id, object?[] obj);
    void OnDelete(int accountId, byte type, object? id, object?[]? obj);
    void OnRender(bool reconnect);
}

public interface CooperateManagerNoticeListener
{
    void OnManagerCreate(string mapNoId, byte managerType, object? managerId, byte type, object? id, object?[] obj);
    void OnManagerUpdate(string mapNoId, byte managerType, object? managerId, byte type, object? id, object?[] obj);
    void OnManagerDelete(string mapNoId, byte managerType, object? managerId, byte type, object? id, object?[]? obj);
    void OnManagerRelease(string mapNoId);
    void OnSwitchManager(string node);
    void OnAllocManager(string mapNoId);
}

public interface CooperateTaskListener
{
    void OnTask(TaskItem?[] tasks);
}

/// <summary>One task that the server gives the manager of a map.</summary>
public sealed class TaskItem
{
    public readonly string MapNoId;
    public readonly object? From;
    public readonly byte Task;
    public readonly byte[]? Content;
    public readonly long Time;
    public readonly object?[]? Params;
    public readonly int Index;
    public readonly bool Save;

    public TaskItem(object?[] values)
    {
        var items = new Items(values);
        MapNoId = items.Text(0);
        From = items[1];
        Task = items.Byte(2);
        Content = items[3] is null ? null : items.Bytes(3);
        Time = items.Long(4);
        Params = items[5] is null ? null : items.Array(5);
        Index = items.Int(6);
        Save = items.Flag(7);
    }
}
