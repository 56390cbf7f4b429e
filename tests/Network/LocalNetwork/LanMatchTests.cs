namespace Hexmarch.Tests;

public sealed class LanMatchTests : NetworkTest
{
    private static readonly string[] OwnNamespace = ["--map-root-user", "--net"];

    [Fact]
    public void ThreeDevicesFindARoomAndPlayAMatchOverALossyNetworkAlsoWhenACableIsPulled()
    {
        var canIsolate =
            OperatingSystem.IsLinux()
            && new ChildProcess("unshare", [.. OwnNamespace, "ip", "tuntap", "add", "mode", "tun"]).Succeeds();
        Assert.SkipUnless(canIsolate, "needs Linux network namespaces, /dev/net/tun and the program ip");
        var folder = Own(new DataFolder());
        var program = Path.Combine(AppContext.BaseDirectory, typeof(LanDevice).Assembly.GetName().Name!);
        var devices = Array.ConvertAll(
            LanDevice.People,
            name => Own(new ChildProcess("unshare", [.. OwnNamespace, program, LanDevice.Switch, name, folder.Path]))
        );

        foreach (var device in devices)
            Until(() => device.Said("states") is not null);
        foreach (var device in devices)
            Assert.Contains($"{LanDevice.People[1]} says {LanDevice.Greeting}", device.Said("heard"));
        foreach (var device in (ChildProcess[])[devices[0], devices[2]])
            Assert.Contains("ben's line is broken", device.Said("heard"));

        var states = Assert.Single(devices.Select(device => device.Said("states")).Distinct())!.Split(' ');
        Assert.InRange(states.Distinct().Count(), 10, LanDevice.Frames);

        devices[0].Dispose();
        foreach (var member in devices[1..])
        {
            Until(() => member.Said("lost") is not null);
            Assert.Equal(
                ("True", "island", "True"),
                (member.Said("offline"), member.Said("joined"), member.Said("alone"))
            );
            Assert.DoesNotMatch("^0 ", member.Said("lost"));
            Assert.DoesNotContain(member.Lines, line => line.Contains("Exception") || line.Contains("DESYNC"));
        }
    }
}
