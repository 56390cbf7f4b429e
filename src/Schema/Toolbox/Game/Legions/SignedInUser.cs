namespace project.game.define;

using Hexmarch;
using Kiv;

/// <summary>What legion records ask about the signed-in player. Before anybody has signed in, every answer is no.</summary>
internal static class SignedInUser
{
    private static Json Record => Define.GetRelationData(RelationData.INFO);

    public static bool IsInOfficialLegion => Record[UserInfo.Extend][UserExtend.Legion][LegionInfo.IsOffice].Flag;
    public static bool MayLeadBattles =>
        Record[UserInfo.Extend][UserExtend.ManagerInfo][LegionManagerInfo.AllowBattle].Flag;

    /// <summary>The player's own legion, as a <see cref="LegionDetailInfo"/>.</summary>
    public static Json Legion => Define.GetRelationData(RelationData.LEGION_INFO);

    public static bool Is(Json user) =>
        Record.Exists && user.Exists && user[UserInfo.UserId].Text == Record[UserInfo.UserId].Text;

    public static bool HasShowId(Json id) => Record.Exists && id.Text == Record[UserInfo.ShowId].Text;
}
