/*
 * Plays the far side of AreaTests and keeps in step with it by broadcasts. Field.Heard counts
 * those that arrive: the first starts the walk and the second the hand over, and broadcast 3, sent
 * from here, tells the test that the hand over is complete. The result leaves as one console line.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Kiv.Halvex.Logic;
using static Hexmarch.Tests.OnlineShellTest;

/// <summary>
/// The second process of <see cref="AreaTests"/>. It makes two markers, walks them at the first broadcast, hands them
/// over at the second, and then watches them walk.
/// </summary>
internal static class OtherPlayer
{
    public const string Switch = "--other-player";

    public static readonly Vector3 FirstGoal = new(10, 0, 4);
    public static readonly Vector3 SecondGoal = new(-2, 0, 6);
    /// <summary>
    /// The angle is in radians, so this is a turn of about 57 degrees about the vertical axis.
    /// </summary>
    public static readonly Quaternion Heading = Quaternion.CreateFromAxisAngle(Vector3.UnitY, 1);

    public static int Run(int port)
    {
        using var folder = new DataFolder();
        ShellTest.Start();
        using var hub = LogIn(port);
        var field = Field.Enter();
        var markers = field.Markers;

        SyncService.InstanceSelf(Field.Plain, relation: 0, Vector3.Zero);
        SyncService.InstanceSelf(Field.Linked, relation: 0, Vector3.Zero);
        Until(() => markers.TrueForAll(marker => marker.Esse.IsAgent) && field.Heard.Count == 1);
        markers[0].Object.Rotation = Heading;
        markers[0].Hit(3, Vector3.UnitX);
        Until(() => markers.Count(marker => marker.WalkTo(FirstGoal)) == 2);

        Until(() => field.Heard.Count == 2);
        // The last caller is whoever sent the second broadcast, which is the test's player.
        markers.ForEach(marker => marker.Esse.Owner(field.LastCaller));
        Until(() => markers.TrueForAll(marker => marker.Esse is { IsAgent: false, syncStatus: SyncStatus.Success }));
        SyncService.Broadcast(Vector3.Zero, 3, Vector2.One);
        // The four notes are agent, hit 3, relieved and hit 2.
        Until(() => markers.TrueForAll(marker => marker.IsNear(SecondGoal)) && markers[0].Heard.Count == 4);
        // The test looks this line up by its first word, "heard".
        Console.WriteLine($"heard {string.Join(", ", markers[0].Heard)}; health {markers[0].Health}");
        return 0;
    }
}
