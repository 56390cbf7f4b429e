namespace Hexmarch.Tests.Profile;

using global::Game.Defines;
using Kiv;
using Kiv.Halvex.Network;
using MessagePack;
using project.game;

/// <summary>Seating in a room with three slots, and the room as peers receive it.</summary>
public sealed class RoomRecordTests : ProfileTest
{
    private readonly Json _room = Tree(
        """
        {'id': 'r1', 'playerData': [], 'mapInfo': {'map_no': 'M1', 'data': {'viewShow': true, 'playerList': [
            {'identity': 1, 'data': {'group': 1}},
            {'identity': 2, 'data': {'group': 2, 'aiMode': 'hard'}},
            {'identity': 5, 'data': {'group': 1}}]}}}
        """
    );

    [Fact]
    public void PlayersTakeFreeSlotsAndNobodyLosesASeat()
    {
        Join("ann", "bob");
        Assert.Equal("ann" + Texts.Translate("的房间"), _room["roomName"].Text);
        Assert.Equal((2, 3), (_room["playerNumber"].Int, _room["playerTotal"].Int));
        Assert.Equal(["ann", "bob", ""], Seated(_room));

        AssertJson(
            "{'id': 'bob', 'identity': 2, 'data': {'group': 2}}",
            Global.CheckPlayer(_room, Tree("{'id': 'bob', 'identity': 1}"))
        );
        // The seat may be chosen, but not the team.
        AssertJson(
            "{'id': 'bob', 'identity': 5, 'data': {'group': 1}}",
            Global.CheckPlayer(_room, Tree("{'id': 'bob', 'identity': 5, 'data': {'group': 2}}"))
        );

        Join("cyd", "late");
        Assert.Equal(["ann", "bob", "cyd"], Seated(_room));
        Assert.Equal(["ann", "bob", "cyd"], Seated(ReceivedByPeer()));

        // A changed client may ask for any seat: when it joins, when it is in no seat, and when it has one.
        foreach (var (player, identity) in new[] { ("eve", 1), ("late", 5), ("cyd", 2) })
        {
            var asked = Global.CheckPlayer(_room, Tree($"{{'id': '{player}', 'identity': {identity}}}"));
            Assert.Equal(player == "cyd" ? 5 : 0, asked["identity"].Int);
        }

        Global.FormatRoom(Global.RefreshRoom(_room, Tree("[{'id': 'cyd', 'isReady': true}]")));
        Assert.Equal(["ann", "", "cyd"], Seated(_room));
        Assert.True(Global.GetPlayer(_room, "cyd")!["isReady"].Flag);
        Assert.Equal(2, Global.CheckPlayer(_room, Tree("{'id': 'eve', 'identity': 1}"))["identity"].Int);
    }

    [Fact]
    public void APeerBuildsTheSameMatchAsTheMaster()
    {
        Profile.SwitchBuildConfig("castle", 2);
        Join("ann");

        var received = ReceivedByPeer();

        var slots = received["roomData"]["playerList"];
        AssertJson("{'castle': 2}", slots[0]["user"]["buildConfig"]);
        Assert.Equal(1, slots[0]["user"]["characterId"].Int);
        Assert.Equal("hard", slots[1]["data"]["aiMode"].Text);
        Assert.Equal("M1", received["mapInfo"]["map_no"].Text);
        Assert.True(received["roomData"]["viewShow"].Flag);
        Assert.NotEqual(0, received["roomData"]["seed"].Int);
        Assert.Equal(_room["roomData"]["seed"].Int, received["roomData"]["seed"].Int);

        var player = RoomDataSerializer.DecodePlayer(Global.SerializePlayerData(_room["playerData"][0]));
        Assert.Equal(slots[0].ToString(), player?.ToString());
    }

    [Fact]
    public void APeerPlaysByTheSameMapRules()
    {
        var rules = Tree("{'goldDisabled': true, 'teamMode': true, 'rankRule': 'score'}");
        _room["mapInfo"]["data"]["mapConfig"] = rules;
        Join("ann");

        var received = ReceivedByPeer()["mapInfo"]["data"]["mapConfig"];

        Assert.Equivalent(MapConfig.Parse(rules), MapConfig.Parse(received), strict: true);
    }

    [Theory]
    [InlineData("stage", "stage")]
    [InlineData("battle", "battle")]
    [InlineData("x", "battle")]
    public void ARoomOfAnUnknownKindIsABattle(string kind, string expected)
    {
        _room["mapInfo"]["classes"] = kind;
        Assert.Equal(expected, ReceivedByPeer()["mapInfo"]["classes"].Text);
    }

    [Fact]
    public void ARunningRoomKeepsItsSeed()
    {
        Join("ann");
        _room["roomData"]["seed"] = 77;

        Assert.Equal(77, ReceivedByPeer(_room.With("running", true))["roomData"]["seed"].Int);
        Assert.NotEqual(77, ReceivedByPeer(_room.With("running", false))["roomData"]["seed"].Int);
    }

    [Fact]
    public void AnAnonymousRoomHidesNamesAndNoLogShowsThePassword()
    {
        Join("ann");
        _room["playerData"][0]["num"] = 4;
        _room.With("roomAnonymous", true).With("roomPassword", "sesame");
        LogTools.settings.process = true;

        var received = ReceivedByPeer();
        Profile.SelectMatchInfo(Json.Object().With("roomInfo", received));

        LogTools.settings.process = false;
        Assert.Equal(Texts.Translate("玩家-{0}", 4), received["roomData"]["playerList"][0]["user"]["name"].Text);
        Assert.Equal("sesame", received["roomPassword"].Text);
        var listed = Global.DeserializeRoomData(RoomLock.Hide(Global.SerializeRoomData(_room))!);
        Assert.Equal((RoomLock.Hidden, true), (listed["roomPassword"].Text, listed["roomAnonymous"].Flag));
        Assert.Contains(LogLines, line => line.Contains("[11] type=String"));
        Assert.DoesNotContain(LogLines, line => line.Contains("sesame"));
    }

    [Fact]
    public void TextsFromOtherPlayersAreOneShortLineWithoutInvisibleLetters()
    {
        Join("ann");
        var name = "An\nn\u200B\u202E" + new string('!', 500);
        _room.With("roomName", name).With("version", name).With("roomPassword", name);
        _room["mapInfo"].With("name", name).With("title", name).With("desc", name);
        _room["playerData"][0]["user"]["name"] = name;

        var received = ReceivedByPeer();

        Assert.Equal("Ann" + new string('!', 57), received["roomName"].Text);
        Assert.Equal("Ann" + new string('!', 21), received["version"].Text);
        Assert.Equal("Ann" + new string('!', 21), received["roomPassword"].Text);
        Assert.Equal("Ann" + new string('!', 57), received["mapInfo"]["name"].Text);
        Assert.Equal("Ann" + new string('!', 57), received["mapInfo"]["title"].Text);
        Assert.Equal("Ann" + new string('!', 197), received["mapInfo"]["desc"].Text);
        Assert.Equal("Ann" + new string('!', 21), received["roomData"]["playerList"][0]["user"]["name"].Text);
    }

    [Fact]
    public void BytesThatAreNoRoomAreRefused()
    {
        Assert.Throws<InvalidDataException>(() => Global.DeserializeRoomData("{}"u8.ToArray()));
        Assert.Throws<ConversionException>(() =>
            Global.DeserializeRoomData(MessagePackSerializer.ConvertFromJson("""["r", "", "", "many"]"""))
        );
    }

    /// <summary>Thousands of seats took seconds for everybody who saw the room in the list, and a missing one broke its page.</summary>
    [Theory]
    [InlineData("playerData")]
    [InlineData("aiData")]
    [InlineData("mapInfo data playerList")]
    public void ARoomWithTooManySeatsOrAMissingOneIsRefused(string path)
    {
        Join("ann");
        var seats = path.Split(' ').Aggregate(_room, (place, key) => place[key]);

        seats.Add(Json.Null);
        Assert.Throws<InvalidDataException>(() => ReceivedByPeer());

        seats.RemoveAt(seats.Count - 1);
        ReceivedByPeer();
        while (seats.Count <= 16)
            seats.Add(Json.Object().With("identity", seats.Count));
        Assert.Throws<InvalidDataException>(() => ReceivedByPeer());
    }

    /// <summary>Each card takes two bytes of the record, and a thousand letters in the profile of whoever reads it.</summary>
    [Fact]
    public void ARoomCannotSwellByCardsOfItsSides()
    {
        Join("ann");
        var side = _room["mapInfo"]["data"]["playerList"][0];
        side["detail"] = Json.Object().With("talentList", Cards(10));
        Assert.False(ReceivedByPeer()["mapInfo"]["data"]["playerList"][0]["detail"].Exists);

        side["detail"] = Json.Object().With("talentList", Cards(10_000));
        Assert.Throws<InvalidDataException>(() => ReceivedByPeer());

        static Json Cards(int count) => Json.List(Enumerable.Repeat(Json.Object().With("id", 1), count));
    }

    /// <summary>The centre would refuse the room, and everybody would play by an older one.</summary>
    [Fact]
    public void ARoomHoldsTheLargestRecordsOfAllPlayers()
    {
        const int Seats = 16;
        var slots = _room["mapInfo"]["data"]["playerList"];
        while (slots.Count < Seats)
            slots.Add(Json.Object().With("identity", 10 + slots.Count).With("data", Json.Object()));
        Join([.. Enumerable.Range(0, Seats).Select(number => $"player {number}")]);
        foreach (var player in _room["playerData"])
        {
            var free = RoomLimits.Member - Global.SerializePlayerData(player).Length;
            player["user"]["heroList"] = Json.List([new string('x', free)]);
        }
        Assert.Equal(Seats, Seated(ReceivedByPeer()).Count(id => id != ""));
        Assert.InRange(RoomDataSerializer.EncodeRoom(_room).Length, 1, RoomLimits.Room);
    }

    /// <summary>Each guest's record is small enough, but nobody could read the room with all of them, nor begin its battle.</summary>
    [Fact]
    public void GuestsCannotFillARoomWithMoreValuesThanItsReadersTake()
    {
        Join([.. Enumerable.Range(0, 16).Select(number => $"player {number}")]);
        foreach (var player in _room["playerData"])
        {
            player["user"]["heroList"] = Json.List(Enumerable.Repeat<Json>("", 900));
            Assert.Throws<InvalidDataException>(() => ReceivedByHost(player));
            player["user"]["heroList"] = Json.List(Enumerable.Repeat<Json>("", 200));
            ReceivedByHost(player);
        }
        ReceivedByPeer();

        static Json ReceivedByHost(Json player) => Global.DeserializePlayerData(Global.SerializePlayerData(player));
    }

    private static IEnumerable<string> Seated(Json room) =>
        room["roomData"]["playerList"].Select(slot => slot["isUser"].Flag ? slot["id"].Text : "");

    private Json ReceivedByPeer(Json? room = null) =>
        RoomDataSerializer.DecodeRoom(RoomDataSerializer.EncodeRoom(room ?? _room))!;

    private void Join(params string[] names)
    {
        foreach (var name in names)
        {
            Profile.SetUserName(name);
            var player = Global.FormatPlayer(Json.Object().With("id", name).With("identity", 0));
            Global.CheckPlayer(_room, player);
            _room["playerData"].Add(player);
            Global.FormatRoom(_room);
        }
    }
}
