namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;
using Kiv;
using Kiv.Halvex.Logic;

/// <summary>An area of placed things on the development servers.</summary>
public sealed class AreaServiceTests : OnlineShellTest
{
    [Fact]
    public void AnAreaIsStoredAndTakenOverByTheNextVisitor()
    {
        AreaMapContainer.AreaDemo();
        Until(() => AreaConnect.Status == GameAreaStatus.In);
        byte[]? stored = null;
        Until(() => (stored = Answer<byte[]?>(done => AreaConnect.Load(default, done))) is not null);

        var manager = new SceneObject("manager").Add<AreaMapManager>();
        var changed = AreaMapContainer.Init(manager);
        changed.Decode(stored!);
        Assert.Equal(Vector3.Zero, Assert.Single(changed).Key);
        changed.Add(Vector3.One, Quaternion.Identity, new(), "");
        AreaConnect.Edit(default, changed.Encode());
        AreaConnect.Edit(Vector3.UnitX, new byte[100_000]);
        Assert.Null(Answer<byte[]?>(done => AreaConnect.Load(Vector3.UnitX, done)));
        Answer<bool>(done => AreaConnect.Leave(() => done(true)));

        var next = AreaMapContainer.AreaDemo();
        Until(() => next.Count() == 2);
        Answer<bool>(done => AreaConnect.Leave(() => done(true)));
    }
}
