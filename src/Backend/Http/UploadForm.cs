/*
 * Builds a multipart body in memory. The constructor writes the signed fields as text parts;
 * WithFile puts the file after them and closes the form. ContentType must be sent with that body,
 * since it names the boundary that separates the parts.
 */
namespace Hexmarch.Backend;

using System.Text;
using Kiv;

/// <summary>The form of an upload to object storage: its signed fields and one file.</summary>
public sealed class UploadForm
{
    private const string LineEnd = "\r\n";
    private const int BoundaryLength = 32;

    /// <summary>
    /// The dashes belong to the boundary itself. For a random text R, the header names --R--, each
    /// part opens with ----R--, and the form closes with ----R----.
    /// </summary>
    private readonly string _boundary = $"--{StringTools.GenerateStr(BoundaryLength)}--";
    private readonly StringBuilder _fields = new();

    public UploadForm(string key, string accessKeyId, string policy, string signature)
    {
        Add("key", key);
        Add("OSSAccessKeyId", accessKeyId);
        Add("policy", policy);
        Add("Signature", signature);
    }

    public string ContentType => $"multipart/form-data; boundary={_boundary}";

    public byte[] WithFile(string name, string mime, ReadOnlySpan<byte> content)
    {
        var head =
            $"{_fields}--{_boundary}{LineEnd}Content-Disposition: form-data; name=\"file\"; filename=\"{name}\"{LineEnd}"
            + $"Content-Type: {mime}{LineEnd}{LineEnd}";
        return
        [
            .. Encoding.UTF8.GetBytes(head),
            .. content,
            .. Encoding.UTF8.GetBytes($"{LineEnd}--{_boundary}--{LineEnd}"),
        ];
    }

    private void Add(string name, string value) =>
        _fields.Append(
            $"--{_boundary}{LineEnd}Content-Disposition: form-data; name=\"{name}\"{LineEnd}{LineEnd}{value}{LineEnd}"
        );
}
