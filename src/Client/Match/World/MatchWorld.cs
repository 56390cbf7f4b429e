namespace Game.Spaces;

using Game.Defines;
using Game.Managers;
using Hexmarch;
using Kiv;

/// <summary>
/// Builds the world of the selected map from the map's file, for a battle or its replay. It needs no window: the terrain, or
/// whoever has none, has filled the core's roads before.
/// </summary>
/// <param name="record">the description of the record that is replayed; null in a live match</param>
internal sealed class MatchWorld(BaseMap map, Json? record)
{
    private static GameSingleManager Profile => GameSingleManager.single;

    /// <summary>Completes the map's description with what its file says, and seats the local player.</summary>
    public void Describe(SavedMap entries)
    {
        if (map is SingleMap or ChallengeMap or EndlessMap && map.Official)
            map.SetData(DataOf(entries));
        if (map is MatchMap match && entries.ContainsKey("data"))
            ApplyMatchData(match, DataOf(entries));
        if (map.Official && map is not (RoomMap or MatchMap))
            SeatLocalPlayer();
    }

    public void Build(GameCore core, SavedMap entries)
    {
        core.SetMap(map);
        core.SetRenderConfig(CreateRenderConfig());
        if (!map.Official)
        {
            core.RenderOnline();
            return;
        }
        core.RenderLocal(PackedBytes.Read<object?[]>(TerrainEntry.Of(entries, "info")));
        if (entries.TryGetValue("events", out var events))
            core.RegisterEvents(PackedBytes.Read<object?[]>(events));
    }

    private static Json DataOf(SavedMap entries) =>
        Json.Parse(PackedBytes.Read<string>(TerrainEntry.Of(entries, "data")));

    private void ApplyMatchData(MatchMap match, Json data)
    {
        match.ApplyMapData(data);
        if (!match.IsPreview)
            return;
        SeatLocalPlayer();
        // Against the computer the player sees what the map shows to the players of a room.
        match.StatusShow = !data["statusShow"].Exists || data["statusShow"].Flag;
        match.ViewShow = !data["viewShow"].Exists || data["viewShow"].Flag;
    }

    private void SeatLocalPlayer() => Global.FillPlayerSlot(map.PlayerList, 0, LocalPlayer());

    /// <summary>A replay uses the recorded loadout.</summary>
    private Json LocalPlayer()
    {
        var user = Profile.BuildPlayerData().Copy();
        if (record is null)
            return user;
        foreach (var key in MatchRecord.LoadoutKeys)
            user[key] = record[key].Copy();
        return user;
    }

    private PlayerRenderConfig CreateRenderConfig()
    {
        var user = LocalPlayer();
        return new()
        {
            UserName = Profile.GetUserName(),
            CharacterId = user["characterId"].Int,
            CharacterLevel = user["characterLevel"].Int,
            CharacterSkin = user["characterSkin"].Int,
            BuildConfig = Profile.FormatBuildConfig(user["buildConfig"]),
            HeroMap = Profile.FormatHeroInfo(user["heroList"]),
            DefaultBuildConfig = Profile.GetDefaultBuildConfig(),
            // Computer players get no heroes in lessons.
            DefaultHeroInfo = map is SingleMap ? [] : Profile.GetDefaultHeroInfo(),
            FormatBuildConfigFunc = Profile.FormatBuildConfig,
            FormatHeroInfoFunc = Profile.FormatHeroInfo,
        };
    }
}
