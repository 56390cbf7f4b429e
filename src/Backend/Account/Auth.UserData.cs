namespace Kiv.Ashwyrm;

using Hexmarch;

// The cloud copy of the player's progress, and the public preferences. Callbacks run on the main thread.
public static partial class Auth
{
    public static Task<Json> GetFullUserData() => Api.Get("/auth/getUserData", RecordFolder(), TokenHeader());

    public static void GetFullUserData(Action<Json, string>? cb) =>
        Api.Deliver(GetFullUserData(), reply => Api.AutoResult(reply, cb));

    /// <summary>The keys are flat: "a.b" is member b of the object a, and null removes it.</summary>
    public static Task<Json> UpdateUserData(Json allData) =>
        Api.Post("/auth/updateUserData", RecordFolder().With("data", allData), TokenHeader());

    public static void UpdateUserData(Json data, Action<bool, string>? cb) => DeliverSuccess(UpdateUserData(data), cb);

    /// <summary>Stores "nickName", "avatar", "country" or "title".</summary>
    public static Task<Json> UpdateUserPreference(Json preference)
    {
        var keysAndValues = Json.List();
        foreach (var (key, value) in preference.Members)
            keysAndValues.Add(key).Add(value);
        return Api.Post("/auth/preference", Json.Object().With("value", keysAndValues), TokenHeader());
    }

    public static void UpdateUserPreference(Json preference, Action<bool, string>? cb) =>
        DeliverSuccess(UpdateUserPreference(preference), cb);

    private static Json RecordFolder() => Json.Object().With("dir", Aliyun.settings.RecordDir);

    private static void DeliverSuccess(Task<Json> request, Action<bool, string>? cb) =>
        Api.Deliver(
            request,
            reply =>
            {
                var error = Api.GetError(reply);
                cb?.Invoke(error.Length == 0, error);
            }
        );
}
