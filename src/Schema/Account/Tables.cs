namespace project.core.define;

using Kiv;

// A table descriptor names a definition table, the field that keys it and the schema of its rows.

public static class TitleData
{
    public const string type = "title";
    public const string Id = "id";
    public static FieldList fields => TitleInfo.fields;
}

public static class ConfigData
{
    public const string type = "config";
    public static FieldList fields => ConfigInfo.fields;
}
