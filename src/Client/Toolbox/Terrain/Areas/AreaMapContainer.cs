namespace Kiv;

using System.Buffers;
using System.Collections;
using System.Numerics;
using Hexmarch.Engine;
using Kiv.Halvex.Logic;
using MessagePack;

/// <summary>
/// Objects placed around a point of the world, one at each position. Each is identified by a layer of the manager and
/// its index there. The set is packed for the service that stores areas.
/// </summary>
public sealed class AreaMapContainer : IEnumerable<KeyValuePair<Vector3, AreaMapContainer.AreaUnit>>
{
    /// <param name="layer">place in the manager's layers, -1 for a layer that is not there</param>
    /// <param name="index">place in the layer's assets, -1 for one that is not there</param>
    public readonly record struct AreaInlineUnit(int layer, int index, Vector3 position, Quaternion rotation);

    public sealed class AreaUnit(AreaMapContainer container, AreaInlineUnit unit)
    {
        public Vector3 Position => unit.position;
        public Quaternion Rotation => unit.rotation;

        public AreaInlineUnit Inline() => unit;

        public Vector3 World() => container.Position + unit.position;

        /// <summary>Name of what stands there; empty when the manager does not know it.</summary>
        public string Assets() => container._manager.GetAssetsPath(unit.layer, unit.index);
    }

    private readonly AreaMapManager _manager;
    private readonly OrderedDictionary<Vector3, AreaUnit> _units = [];
    private byte[] _content = [];
    private bool _edit;

    private AreaMapContainer(AreaMapManager manager, Vector3 position)
    {
        _manager = manager;
        Position = position;
    }

    public Vector3 Position { get; set; }

    public static AreaMapContainer Init(AreaMapManager manager, Vector3 position = default) =>
        new(manager, position) { _edit = true };

    /// <summary>Replaces the object at that position.</summary>
    public void Add(Vector3 position, Quaternion rotation, AreaMapLayer layer, string assets)
    {
        _edit = true;
        Add(new(_manager.GetLayerIndex(layer), layer.GetIndex(assets), position, rotation));
    }

    private void Add(AreaInlineUnit unit) => _units[unit.position] = new(this, unit);

    public bool Remove(Vector3 position)
    {
        _edit = true;
        return _units.Remove(position);
    }

    public byte[] Encode()
    {
        if (!_edit)
            return _content;
        _edit = false;
        var document = new ArrayBufferWriter<byte>();
        var writer = new MessagePackWriter(document);
        writer.WriteArrayHeader(_units.Count);
        foreach (var (layer, index, p, r) in _units.Values.Select(unit => unit.Inline()))
        {
            writer.WriteArrayHeader(4);
            writer.Write(layer);
            writer.Write(index);
            Write(ref writer, p.X, p.Y, p.Z);
            Write(ref writer, r.X, r.Y, r.Z, r.W);
        }
        writer.Flush();
        return _content = document.WrittenSpan.ToArray();
    }

    /// <summary>
    /// Throws an <see cref="InvalidDataException"/> for damaged content; the units stay as they were then.
    /// </summary>
    public void Decode(byte[] content)
    {
        var units = Read(content);
        _content = content;
        _edit = false;
        _units.Clear();
        foreach (var unit in units)
            Add(unit);
    }

    private static List<AreaInlineUnit> Read(byte[] content)
    {
        try
        {
            var reader = new MessagePackReader(content);
            var units = new List<AreaInlineUnit>();
            for (var left = reader.ReadArrayHeader(); left > 0; left--)
            {
                if (reader.ReadArrayHeader() != 4)
                    throw new InvalidDataException("a unit of the area is damaged");
                var layer = reader.ReadInt32();
                var index = reader.ReadInt32();
                var p = ReadNumbers(ref reader, 3);
                var r = ReadNumbers(ref reader, 4);
                units.Add(new(layer, index, new(p), new(r[0], r[1], r[2], r[3])));
            }
            return units;
        }
        catch (Exception e) when (e is MessagePackSerializationException or EndOfStreamException or OverflowException)
        {
            throw new InvalidDataException("the area is damaged", e);
        }
    }

    private static void Write(ref MessagePackWriter writer, params float[] numbers)
    {
        writer.WriteArrayHeader(numbers.Length);
        foreach (var number in numbers)
            writer.Write(number);
    }

    private static float[] ReadNumbers(ref MessagePackReader reader, int count)
    {
        if (reader.ReadArrayHeader() != count)
            throw new InvalidDataException("a unit of the area is damaged");
        var numbers = new float[count];
        for (var i = 0; i < count; i++)
            numbers[i] = reader.ReadSingle();
        return numbers;
    }

    /// <summary>Demonstrates packing an area and unpacking it again.</summary>
    public static void AreaMap()
    {
        var area = Sample();
        var copy = Init(area._manager);
        copy.Decode(area.Encode());
        foreach (var (position, unit) in area)
            LogTools.Log("{0} {1}", [position, unit.Inline()]);
        copy.Remove(default);
    }

    /// <summary>
    /// Demonstrates the service that stores areas: takes over what lies at a place of the area "home", and stores it there
    /// again.
    /// </summary>
    public static AreaMapContainer AreaDemo()
    {
        var area = Sample();
        AreaConnect.Connect(
            "1.0.0",
            isConnected =>
            {
                if (isConnected)
                    AreaConnect.Join("home", new Visitor(area));
            }
        );
        return area;
    }

    private static AreaMapContainer Sample()
    {
        var layer = new SceneObject("layer").Add<AreaMapLayer>();
        var area = Init(new SceneObject("manager").Add<AreaMapManager>());
        area.Add(default, Quaternion.Identity, layer, "ccc");
        return area;
    }

    /// <summary>An area can be edited once it has been entered.</summary>
    private sealed class Visitor(AreaMapContainer area) : GameAreaListener
    {
        public void OnEnterArea(GameAreaType type, Vector3 position) =>
            AreaConnect.Load(default, content => Stage.MainThread.Post(() => Exchange(content)));

        public void OnProcessArea(object?[] data) { }

        public void OnSwitchArea() { }

        private void Exchange(byte[]? stored)
        {
            if (stored is not null)
                area.Decode(stored);
            AreaConnect.Edit(default, area.Encode());
        }
    }

    public IEnumerator<KeyValuePair<Vector3, AreaUnit>> GetEnumerator() => _units.GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
}

/// <summary>The layers from which a container takes its things.</summary>
public class AreaMapManager : Component
{
    public List<AreaMapLayer> Layers = [];

    /// <summary>Everything is there already.</summary>
    public bool isLoad;

    public int GetLayerIndex(AreaMapLayer layer) => Layers.IndexOf(layer);

    public string GetAssetsPath(int layer, int index) =>
        Layers.ElementAtOrDefault(layer)?.Indexs.ElementAtOrDefault(index) ?? "";

    /// <summary>Loads the bundles of all layers, one after the other.</summary>
    public IEnumerator LoadResource()
    {
        if (isLoad)
            yield break;
        foreach (var layer in Layers)
        {
            if (layer.Bundle.Length > 0)
                yield return Resource.LoadBundle(layer.Bundle, layer.Variant, static (_, _) => { }, layer.Namespace);
        }
    }
}

/// <summary>Names of things, and the bundle that they come in.</summary>
public class AreaMapLayer : Component
{
    public string path = "";
    public string Namespace = "";
    public string Bundle = "";
    public string Variant = "";
    public List<string> Indexs = [];

    public int GetIndex(string assets) => Indexs.LastIndexOf(assets);
}
