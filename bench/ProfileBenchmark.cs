namespace Hexmarch.Bench;

using BenchmarkDotNet.Attributes;
using Game.Defines;
using Game.Managers;
using Kiv;
using project.game.request;

/// <summary>
/// What does a purchase cost, saved to the disk, next to one stored value? The profile holds 20 records and 50 local
/// maps. The goal is under 5 ms.
/// </summary>
[MemoryDiagnoser]
public class ProfileBenchmark
{
    private const int Marksman = 1;

    private static GameSingleManager Profile => GameSingleManager.single;

    [GlobalSetup]
    public void Fill()
    {
        Machine.DataFolder = Directory.CreateTempSubdirectory("hexmarch").FullName;
        ContentFiles.Use();
        GameCoreManager.single.OnInit();
        CacheTools.LoadPlayer("bench");
        Profile.LoadUserData(Json.Object());
        Profile.SetUserAttr(ProfileAttr.Gold, int.MaxValue);
        for (var id = 1; id <= GameSingleManager.MAX_RECORDS; id++)
            Profile.SaveRecord(Profile.BuildLocalMatchInfo(1).With("id", id).With("timestamp", id));
        for (var i = 0; i < 50; i++)
            Profile.CreateLocalMap();

        // In the game a page listens, and gets the profile record parsed.
        Profile.RegisterUserChange(user => Define.Parse(project.game.define.UserInfo.fields, user));
    }

    [GlobalCleanup]
    public void Clean() => Directory.Delete(Machine.DataFolder, recursive: true);

    [Benchmark(Baseline = true)]
    public void OneValue() => Profile.SetDifficulty(1);

    [Benchmark]
    public void Purchase()
    {
        Profile.characterMap.Remove($"{Marksman}");
        GameRequest.BuyCharacter(
            Marksman,
            bought =>
            {
                if (!bought)
                    throw new InvalidOperationException("the purchase was refused");
            }
        );
    }
}
