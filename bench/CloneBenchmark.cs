/*
 * Times cloning a small object tree and destroying the clone at once, so that clones do not pile
 * up from call to call. SetUp gives the root and its nine children a Limb and a Look each, linked
 * to one another within the tree.
 */
namespace Hexmarch.Bench;

using BenchmarkDotNet.Attributes;
using Hexmarch.Engine;

/// <summary>What does it cost to clone a unit of 10 objects with 20 components, and to let it go again?</summary>
[MemoryDiagnoser]
public class CloneBenchmark
{
    /// <summary>
    /// Mixes numbers, a string, a list and references to an object and a component, so the clone
    /// covers several kinds of field.
    /// </summary>
    private sealed class Limb : Component
    {
        public float speed = 1;
        public float angle = 2;
        public string name = "limb";
        public SceneObject? target;
        public Limb? next;
        public List<int> steps = [1, 2, 3];
    }

    private sealed class Look : Component
    {
        public Colour colour = Colour.White;
        public Limb? limb;
    }

    private SceneObject _unit = null!;

    [GlobalSetup]
    public void SetUp()
    {
        Stage.Begin();
        _unit = new("unit") { Active = false };
        for (var i = 0; i < 9; i++)
            _ = new SceneObject("limb", _unit);
        var limbs = new List<Limb> { _unit.Add<Limb>() };
        limbs.AddRange(_unit.Children.Select(child => child.Add<Limb>()));
        for (var i = 0; i < limbs.Count; i++)
        {
            // Closes the limbs into a ring: limb 9 points back to limb 0, which sits on the root.
            limbs[i].next = limbs[(i + 1) % 10];
            limbs[i].target = _unit;
            limbs[i].SceneObject.Add<Look>().limb = limbs[i];
        }
    }

    [GlobalCleanup]
    public void CleanUp() => Stage.End();

    [Benchmark]
    public void CloneAndLetGo() => _unit.Clone().DestroyNow();
}
