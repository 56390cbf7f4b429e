namespace project.core.component;

using Hexmarch;
using Kiv.Ashwyrm;
using project.core.define;

/// <summary>
/// The public records of other players, by id. Each is asked for once; the list of friends brings newer ones.
/// </summary>
public sealed class PlayerRecords
{
    private readonly Dictionary<string, Json> _records = [];
    private readonly Dictionary<string, Action<Json>?> _waiting = [];

    public void Keep(Json record) => _records[record[OtherUser.UserId].Text] = record;

    /// <summary>Null while the record is unknown.</summary>
    public Json? Find(string id) => _records.GetValueOrDefault(id);

    /// <param name="then">gets a record with the id alone when the server does not know the player</param>
    public void Get(string id, Action<Json> then)
    {
        if (Find(id) is { } known)
        {
            then(known);
            return;
        }
        var isAsked = _waiting.ContainsKey(id);
        _waiting[id] = _waiting.GetValueOrDefault(id) + then;
        if (!isAsked)
            User.Detail(id, (answer, _) => Answer(id, answer["user"]));
    }

    private void Answer(string id, Json record)
    {
        _records[id] = record.IsObject ? record : Json.Object().With(OtherUser.UserId, id).With(OtherUser.NickName, id);
        if (_waiting.Remove(id, out var waiting))
            waiting?.Invoke(_records[id]);
    }
}
