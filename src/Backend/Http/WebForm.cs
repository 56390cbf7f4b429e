/*
 * Encodes each field as it is added and joins them in that order when Body is read; a repeated
 * name is sent twice.
 */
namespace Kiv;

using System.Net;
using System.Text;

/// <summary>The fields of a URL-encoded form.</summary>
public sealed class WebForm
{
    public const string ContentType = "application/x-www-form-urlencoded";

    private readonly List<string> _fields = [];

    public byte[] Body => Encoding.UTF8.GetBytes(string.Join('&', _fields));

    public void AddField(string name, string value) =>
        _fields.Add($"{WebUtility.UrlEncode(name)}={WebUtility.UrlEncode(value)}");
}
