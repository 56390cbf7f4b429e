/*
 * Holds constant string keys that share the prefix "test:" and end in camel case.
 */
namespace Kiv;

public static class TestKey
{
    public const string USER_TOKEN = "test:userToken";
    public const string AUTH_TOKEN = "test:authToken";
    public const string TEST_URL = "test:testUrl";
    public const string MAP_INFO = "test:mapInfo";
}
