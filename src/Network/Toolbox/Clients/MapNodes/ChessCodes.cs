namespace Kiv.Halvex.Logic;

// The message codes of the feed of map nodes.

public enum ChessEvent : byte
{
    _,
    Register,
    UnRegister,
    SwitchMap,
    SwitchLevel,
    OnNotice,
    OnSwitchMap,
    OnSwitchLevel,
    OnSwitchMode,
}

public enum ChessNotice : byte
{
    OnMessage,
    OnMoveData,
    OnUpdateData,
    OnDestroyData,
    OnCreateData,
    OnBatchData,
    OnSingleNode,
}
