namespace Hexmarch.Tests;

using System.Text;
using Kiv;
using Kiv.Ashwyrm;

/// <summary>The expected values were made with openssl, by the commands given beside them.</summary>
public sealed class CryptoTests
{
    private const string Key = "testkey1testiv01";

    // printf TEXT | openssl enc -des-cbc -provider legacy -provider default -K 746573746b657931 -iv 7465737469763031 -a
    [Theory]
    [InlineData("", "RRjwP2aRR2U=")]
    [InlineData("1234567", "iddpH5sfdjg=")]
    [InlineData("12345678", "rOzMQeHR9+FYS038r13nug==")]
    public void DesAgreesWithOpenssl(string text, string cipher)
    {
        Assert.Equal(cipher, Convert.ToBase64String(CryptoTools.EncryptDES(Encoding.ASCII.GetBytes(text), Key)));
        Assert.Equal(text, Encoding.ASCII.GetString(CryptoTools.DecryptDES(Convert.FromBase64String(cipher), Key)));
    }

    [Theory]
    [InlineData("wrongkeywrong iv", "iddpH5sfdjg=")]
    [InlineData("7 chars", "iddpH5sfdjg=")]
    [InlineData(Key, "iddpH5sf")]
    public void AFailedDecryptionIsLoggedAndReturnsItsInput(string key, string cipher)
    {
        Assert.Equal(cipher, Convert.ToBase64String(CryptoTools.DecryptDES(Convert.FromBase64String(cipher), key)));
        Errors.Expect("DES failed");
    }

    [Fact]
    public void SignaturesAgreeWithOpenssl()
    {
        // printf 'app_key=testkey&noise=aaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaa&secret=testsecret' | openssl sha1
        Assert.Equal("677f2bff6ea1dea1a356c91e55da2c7f17d441c9", Api.Sign("testkey", "testsecret", new('a', 32)));
        // printf '策略 policy' | openssl sha1 -hmac testsecret -binary | base64
        Assert.Equal("poE67l7532NQFYk0C7dTpDeq/co=", Aliyun.ComputeSignaturePolicy("testsecret", "策略 policy"));
        using var day = new Noon(new(2039, 1, 2));
        Assert.Equal(
            $"OSS4-HMAC-SHA256 Credential=key/20390102/{Aliyun.settings.Region}/oss/aliyun_v4_request,Signature=sign",
            Aliyun.Authorization(new("key", "", "sign", "", "", ""))
        );
        // printf '地图' | openssl md5
        Assert.Equal("823ea45c670ba28045ecf61edf1c56c0", Api.Md5("地图"));
    }
}
