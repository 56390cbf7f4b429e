/*
 * Starts this test program three times, each in a network namespace of its own, and lets the
 * devices find a room and play a match over a line that loses packets. The devices check nothing
 * themselves: they print lines, and the test compares them. It waits for the states of all three,
 * then kills the host, and the members print their last lines when they have noticed.
 */
namespace Hexmarch.Tests;

public sealed class LanMatchTests : NetworkTest
{
    [Fact]
    public void ThreeDevicesFindARoomAndPlayAMatchOverALossyNetworkAlsoWhenACableIsPulled()
    {
        LossyNetwork.SkipUnlessPossible();
        var folder = Own(new DataFolder());
        var program = Path.Combine(AppContext.BaseDirectory, typeof(LanDevice).Assembly.GetName().Name!);
        var devices = Array.ConvertAll(
            LanDevice.People,
            name =>
                Own(
                    new ChildProcess(
                        "unshare",
                        [.. LossyNetwork.OwnNamespace, program, LanDevice.Switch, name, folder.Path]
                    )
                )
        );

        foreach (var device in devices)
            Until(() => device.Said("states") is not null);
        foreach (var device in devices)
            Assert.Contains($"{LanDevice.People[1]} says {LanDevice.Greeting}", device.Said("heard"));
        foreach (var device in (ChildProcess[])[devices[0], devices[2]])
            Assert.Contains("ben's line is broken", device.Said("heard"));

        // All devices must print the same states. At least ten different ones among them show that
        // something happened in the match, since an idle one would agree too.
        var states = Assert.Single(devices.Select(device => device.Said("states")).Distinct())!.Split(' ');
        Assert.InRange(states.Distinct().Count(), 10, LanDevice.Frames);

        // The members wait for the loss of their host before they print "alone" and "lost", so
        // nothing below would come without this.
        devices[0].Dispose();
        foreach (var member in devices[1..])
        {
            Until(() => member.Said("lost") is not null);
            Assert.Equal(
                ("True", "island", "True"),
                (member.Said("offline"), member.Said("joined"), member.Said("alone"))
            );
            // A count of zero would mean that the network had lost nothing, and the match had
            // proved little.
            Assert.DoesNotMatch("^0 ", member.Said("lost"));
            Assert.DoesNotContain(member.Lines, line => line.Contains("Exception") || line.Contains("DESYNC"));
        }
    }
}
