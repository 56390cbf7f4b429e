namespace Hexmarch.Servers;

using System.Text;
using Kiv.Halvex.Logic;

/// <summary>
/// Topics that any player may subscribe to. A message goes to all subscribers, its sender among them.
/// </summary>
public static class Chat
{
    private const int MostTopics = 64;

    public static void Receive(CentreSession sender, int what, byte[] body, IEnumerable<CentreSession> everybody)
    {
        switch ((ChatEvent)what)
        {
            case ChatEvent.Subscribe when sender.Topics.Count < MostTopics:
                sender.Topics.Add(Encoding.UTF8.GetString(body));
                break;
            case ChatEvent.UnSubscribe:
                sender.Topics.Remove(Encoding.UTF8.GetString(body));
                break;
            case ChatEvent.Publish:
                var fields = Pack.Read(body);
                var topic = fields.Text(0);
                var message = Service.Chat.Frame(
                    ChatEvent.Publish,
                    Pack.Write([topic, fields.Text(1), sender.PlayerId])
                );
                foreach (var subscriber in everybody.Where(session => session.Topics.Contains(topic)))
                    subscriber.Send(message);
                break;
            default:
                throw new InvalidDataException($"chat event {what} is refused");
        }
    }
}
