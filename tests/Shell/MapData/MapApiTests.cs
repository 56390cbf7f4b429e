/*
 * Runs the web requests of MapBuilder against a local HTTP server. The server notes method, raw
 * address and body in _asked and answers with _result in an envelope with status 200. Ask starts a
 * request as a routine and waits for its end, after which a test can check both what was sent and
 * what the callback received.
 */
namespace Hexmarch.Tests;

using System.Text;
using Kiv;
using Kiv.Halvex.Network;
using Kiv.MapData;

public sealed class MapApiTests : ShellTest
{
    private readonly LocalServer _server;
    /// <summary>
    /// Field initialisers run before the constructor's body, so this keeps the static settings as
    /// they were; Dispose puts them back.
    /// </summary>
    private readonly ManagerSettings _settings = Manager.settings;
    private Json _result = 42;
    private string _asked = "";

    public MapApiTests()
    {
        _server = new(async context =>
        {
            var body = await new StreamReader(context.Request.InputStream).ReadToEndAsync();
            // Noted before the response is closed, so it is set by the time the request ends. The
            // raw address keeps its escapes visible.
            _asked = $"{context.Request.HttpMethod} {context.Request.RawUrl} {body}";
            var answer = Json.Object().With("status", 200).With("result", _result);
            context.Response.Close(Encoding.UTF8.GetBytes(answer.ToString()), willBlock: true);
        });
        Manager.settings = new() { domain = new Uri(_server.Address).Authority, mapApi = "/map" };
    }

    [Fact]
    public void AMapIsUpdatedWithItsDescription()
    {
        var map = MapBuilder
            .Get()
            .Mode(MapMode.RowHex)
            .Size(20, 10)
            .Block(4, 4)
            .AddDefineNode(new(2, "mine", new(1, -1)))
            .SelectPosition("gate", new(-3, 12));
        var id = 0;
        Ask(
            MapBuilder.UpdateMap("anna", 7, map.PathData(), map.InitData(), map.SelectPosition(), answer => id = answer)
        );

        var body = Json.Parse(_asked["POST /map/update ".Length..]);
        Assert.Equal(42, id);
        Assert.Equal(["userId", "mapId", "people", "aiNumber", "path", "define", "selectPosition"], body.Keys);
        // Numbers are packed a byte each: 14 and 0A are the size 20 by 10.
        Assert.Equal("[140A 0000 0404 1 [] []]", Unpacked(body["path"]));
        // A negative coordinate has its top bit set above the plain amount: -3 becomes 83 and 12
        // becomes 0C.
        Assert.Equal("[[-3,12 gate 830C]]", Unpacked(body["selectPosition"]));
        Assert.Equal("""{"nodes":[{"dataType":2,"key":"mine","position":"1,-1"}]}""", body["define"].Text);
    }

    [Fact]
    public void APathIsAskedForUnderAMapNumberThatCannotLeaveItsSegment()
    {
        _result = Convert.ToBase64String(
            Wire.Encode<byte[][]>([
                [1, 2],
                [0x83, 4],
            ])
        );
        Vector2Int[] path = [];
        Ask(MapBuilder.PathMap("a/../b", new(1, 2), new(-3, 4), cells => path = cells));
        // The slashes are escaped, so the number stays one segment. AQI= is the bytes 01 02 and
        // gwQ= is 83 04, the two cells in Base64. The blank at the end precedes the empty body.
        Assert.Equal("GET /map/path/a%2F..%2Fb?start=AQI%3D&end=gwQ%3D ", _asked);
        Assert.Equal([new(1, 2), new(-3, 4)], path);
    }

    public override void Dispose()
    {
        Manager.settings = _settings;
        _server.Dispose();
        base.Dispose();
    }

    private static void Ask(System.Collections.IEnumerator request)
    {
        var routine = Engine.Stage.Routines.Start(request);
        OnlineShellTest.Until(() => routine.IsOver);
    }

    private static string Unpacked(Json text) =>
        Recorder.Show(Wire.Require<object?[]>(Convert.FromBase64String(text.Text)));
}
