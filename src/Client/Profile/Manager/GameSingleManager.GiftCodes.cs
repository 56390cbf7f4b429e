namespace Game.Managers;

using Hexmarch;

// The profile keeps a code together with its rewards, and the servers look into their copy of it before they refuse a code
// as used. So an answer that was lost costs nothing: the code works until its rewards are in the profile.
public sealed partial class GameSingleManager
{
    public bool HasRedeemed(string code) => ReadList(StoreKey.GiftCodes).Any(used => used.Text == code);

    public void Redeem(string code, Json rewards)
    {
        using var change = Change();
        Write(StoreKey.GiftCodes, ReadList(StoreKey.GiftCodes).Add(code));
        HandleReward(rewards);
    }
}
