namespace Kiv;

using System.Globalization;
using System.Security.Cryptography;
using System.Text;
using Hexmarch;

// Signatures for object storage. The secret signs on the device and is never sent.
public sealed partial class Aliyun
{
    private const int ValidSeconds = 3600;
    private const int LargestUpload = 1000 * 1024 * 1024;

    /// <summary>Signs a policy that allows uploads for the next hour.</summary>
    public static PolicyToken GetPolicyToken(string dir)
    {
        var expiry = DateTime.UtcNow.AddSeconds(ValidSeconds);
        var sizeLimit = Json.List().Add("content-length-range").Add(0).Add(LargestUpload);
        var document = new PolicyConfig(FormatIso8601Date(expiry), [sizeLimit]);
        var policy = EncodeBase64("utf-8", document.ToJson().ToString());
        var signature = ComputeSignaturePolicy(settings.AccessKeySecret, policy);
        return new(settings.AccessKeyId, policy, signature, dir + "/", settings.OSSHost, ToUnixTime(expiry));
    }

    /// <summary>A link that downloads the object for the next hour.</summary>
    public static string GenerateSignedUrl(
        string endpoint,
        string accessKeyId,
        string accessKeySecret,
        string bucketName,
        string objectName
    )
    {
        var expires = ToUnixTime(DateTime.UtcNow.AddSeconds(ValidSeconds));
        var signature = ComputeSignaturePolicy(accessKeySecret, $"GET\n\n\n{expires}\n/{bucketName}/{objectName}");
        return $"{endpoint}/{objectName}?OSSAccessKeyId={accessKeyId}&Expires={expires}&Signature={Uri.EscapeDataString(signature)}";
    }

    public static string Authorization(PolicyToken token) =>
        $"OSS4-HMAC-SHA256 Credential={token.Accessid}/{DateTools.GetNow():yyyyMMdd}/{settings.Region}/oss/aliyun_v4_request,Signature={token.Signature}";

    public static string ToUnixTime(DateTime time) =>
        new DateTimeOffset(time.ToUniversalTime()).ToUnixTimeSeconds().ToString(CultureInfo.InvariantCulture);

    public static string FormatIso8601Date(DateTime time) =>
        time.ToUniversalTime().ToString("yyyy-MM-dd'T'HH:mm:ss.fff'Z'", CultureInfo.InvariantCulture);

    public static string EncodeBase64(string encodingName, string text) =>
        Convert.ToBase64String(Encoding.GetEncoding(encodingName).GetBytes(text));

    /// <summary>HMAC-SHA1 as Base64.</summary>
    public static string ComputeSignaturePolicy(string key, string data) =>
        Convert.ToBase64String(HMACSHA1.HashData(Encoding.UTF8.GetBytes(key), Encoding.UTF8.GetBytes(data)));

    /// <summary>What an upload may do, and until when.</summary>
    public sealed record PolicyConfig(string expiration, IReadOnlyList<Json> conditions)
    {
        public Json ToJson() => Json.Object().With("expiration", expiration).With("conditions", Json.List(conditions));
    }

    /// <summary>A signed policy. <paramref name="Expire"/> is in Unix seconds.</summary>
    public sealed record PolicyToken(
        string Accessid,
        string Policy,
        string Signature,
        string Dir,
        string Host,
        string Expire
    );
}
