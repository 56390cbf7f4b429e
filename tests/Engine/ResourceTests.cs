/*
 * Fetches bundles and plain answers from a LocalServer inside the test process and checks what
 * BundleRequest and WebCall report. A test fills _files, a request goes out through Wait, which
 * lets frames pass until it is over, and Answer serves the bytes by name or replies with 404.
 * Answer also counts in _served, slow calls left out, so a test can tell a fetch from a bundle
 * already kept.
 */
namespace Hexmarch.Tests;

using System.Collections;
using System.Net;
using System.Text;
using Hexmarch.Engine;

public class ResourceTests : StageTest
{
    private readonly DataFolder _folder = new();
    private readonly LocalServer _server;
    private readonly Dictionary<string, byte[]> _files = [];
    private int _served;

    /// <summary>
    /// Set here because a field initializer cannot use the instance method Answer.
    /// </summary>
    public ResourceTests() => _server = new(Answer);

    public override void Dispose()
    {
        base.Dispose();
        Resources.Clear();
        _server.Dispose();
        _folder.Dispose();
    }

    [Fact]
    public void ABundleIsFetchedOnceAndItsAssetsOutliveItOnScreen()
    {
        var file = new BundleFile { Name = "level", Dependencies = { "common" } };
        file.Add("texts/Hello.txt", "hello"u8.ToArray());
        file.Add(
            "templates/Scenes/level.xml",
            "<Scene><Object Name='a'><Reader text='texts/hello'/></Object></Scene>"u8.ToArray()
        );
        _files["level"] = file.ToFile();

        // Same address and version give one bundle and one fetch, but two holders: it stays open
        // until the second Close below.
        var first = Request("level", "1");
        var second = Request("level", "1");
        Assert.Same(first.Bundle, second.Bundle);
        var bundle = first.Bundle!;
        Assert.Equal(["common", "templates/Scenes/level.xml"], [.. bundle.Dependencies, .. bundle.SceneNames]);
        Scenes.Open("level");
        Step();
        var reader = Scenes.Find<Reader>()!;
        // Neither case nor a missing ending matters: the scene asks for texts/hello, the file is
        // texts/Hello.txt.
        Assert.Same(bundle.Load<TextAsset>("TEXTS/hello.txt"), reader.text);

        bundle.Close();
        Assert.True(bundle.IsOpen);
        bundle.Close();
        // The reader keeps its text though the bundle is closed; only new loads fail.
        Assert.Equal(("hello", false), (reader.text!.Text, bundle.IsOpen));
        Assert.Null(Resources.Load<TextAsset>("texts/hello"));
        Assert.Throws<FileNotFoundException>(() => Scenes.Open("level"));

        // The second start needs no server; another version does, and a failure leaves what is there.
        _files.Clear();
        Assert.Equal(1, _served);
        Assert.NotNull(Request("level", "1").Bundle);
        Assert.Equal((null, "HTTP 404 Not Found"), (Request("level", "2").Bundle, Request("level", "2").Error));
        // Cut by 3 bytes, the new version is refused, and version 1 must still open afterwards.
        _files["level"] = file.ToFile()[..^3];
        Assert.Equal("the content bundle is cut off", Request("level", "2").Error);
        Assert.NotNull(Request("level", "1").Bundle);
    }

    [Fact]
    public void ARequestSendsWhatItWasGivenAndTellsWhatCameBack()
    {
        var post = Wait(
            new WebCall(_server.Address + "echo")
            {
                Method = "POST",
                Body = "body"u8.ToArray(),
                Headers = { ["Cookie"] = "a=1", ["Content-Type"] = "text/x" },
            }
        );
        Assert.Equal(("POST a=1 text/x body", 200, "", 1f), (post.Text, post.Status, post.Error, post.Progress));
        // Two cookies must stay on two lines, since a cookie's date may itself contain a comma.
        Assert.Equal(
            2,
            post.RawHeaders.Split("\r\n").Count(line => line.StartsWith("Set-Cookie: ", StringComparison.Ordinal))
        );

        // Answer leaves this name without a reply, so the timeout ends the call and the status
        // stays 0.
        var slow = Wait(new WebCall(_server.Address + "slow") { Timeout = 0.1f });
        Assert.Equal((0, "the request took too long or was stopped"), (slow.Status, slow.Error));
        // Nobody listening, no address and a body that is not gzip: such failures end up in Error
        // instead of being thrown.
        Assert.NotEqual("", Wait(new WebCall("http://127.0.0.1:1/")).Error);
        Assert.NotEqual("", Wait(new WebCall("no address")).Error);
        Assert.NotEqual("", Wait(new WebCall(_server.Address + "badly-packed")).Error);
    }

    private BundleRequest Request(string name, string version) =>
        Wait(new BundleRequest(_server.Address + name, version));

    private static T Wait<T>(T request)
        where T : Hexmarch.Wait
    {
        Frames.RunToEnd(Steps());
        return request;

        IEnumerator Steps()
        {
            yield return request;
        }
    }

    private async Task Answer(HttpListenerContext call)
    {
        var name = call.Request.Url!.AbsolutePath[1..];
        // Leaves before the using below, so the response stays open and the caller waits.
        if (name == "slow")
            return;
        _served++;
        // Disposing the response ends it, which sends it off on all paths below.
        using var answer = call.Response;
        if (name == "badly-packed")
        {
            answer.AddHeader("Content-Encoding", "gzip");
            await answer.OutputStream.WriteAsync("this is no gzip stream"u8.ToArray());
            return;
        }
        if (name == "echo")
        {
            var body = await new StreamReader(call.Request.InputStream).ReadToEndAsync();
            answer.AppendHeader("Set-Cookie", "a=1");
            answer.Headers.Add("Set-Cookie", "b=2");
            await answer.OutputStream.WriteAsync(
                Encoding.UTF8.GetBytes(
                    $"{call.Request.HttpMethod} {call.Request.Headers["Cookie"]} {call.Request.ContentType} {body}"
                )
            );
        }
        else if (_files.TryGetValue(name, out var file))
        {
            await answer.OutputStream.WriteAsync(file);
        }
        else
        {
            answer.StatusCode = 404;
        }
    }
}

/// <summary>
/// The scene text names this class and its field as element and attribute, so renaming either
/// breaks the scene.
/// </summary>
public class Reader : Component
{
    public TextAsset? text;
}
