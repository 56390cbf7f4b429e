namespace Kiv;

using Hexmarch;

// The data log: every step goes to the page's log and to the data level of LogTools.
public sealed partial class ConnectDefine
{
    private const string Outgoing = "->";
    private const string Incoming = "<-";

    public void Send(byte key, Json value) => WriteLog("Send", Outgoing, $"{key}", value);

    public void Receive(byte key, Json value) => WriteLog("Receive", Incoming, $"{key}", value);

    public void Mock(byte key, Json value) => WriteLog("Mock", Incoming, $"{key}", value);

    public void Cache(byte key, Json value) => WriteLog("Cache", Outgoing, $"{key}", value);

    public void Load(string type, Json value) => WriteLog("Load", Incoming, type, value);

    public void Event(byte key) => WriteLog("Event", Outgoing, $"{key}", Json.Null);

    private void WriteLog(string step, string direction, string title, Json value)
    {
        try
        {
            var text = value.Exists ? value.ToString() : "";
            Page?.Log(IPageLog.DataType, step + direction + title, text);
            LogTools.Data(step, title, text);
        }
        catch (Exception e)
        {
            // A broken log must not cost the request.
            PlatformLog.Error(e, $"{step} Error: {title}");
        }
    }
}
