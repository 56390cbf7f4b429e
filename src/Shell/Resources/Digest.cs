namespace Kiv;

using System.Security.Cryptography;

/// <summary>The check that downloaded code must pass before it runs: its SHA-256 digest stands in a manifest.</summary>
public static class Digest
{
    public static string Of(byte[] file) => Convert.ToHexStringLower(SHA256.HashData(file));

    /// <summary>An empty digest matches nothing.</summary>
    public static bool Matches(byte[] file, string digest) =>
        Of(file).Equals(digest, StringComparison.OrdinalIgnoreCase);

    /// <summary>By TLS or from this machine: any other digest could have been changed together with the file.</summary>
    public static bool IsTrustedSource(string manifestUrl) =>
        Uri.TryCreate(manifestUrl, UriKind.Absolute, out var url)
        && (url.Scheme == Uri.UriSchemeHttps || url.IsLoopback);
}
