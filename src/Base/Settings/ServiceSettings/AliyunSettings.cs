/*
 * Plain data for object storage: the credentials, region and host, and a directory for each kind
 * of content; the strings start empty, not null.
 */
namespace Kiv;

/// <summary>Object storage of maps, thumbnails and records.</summary>
public sealed class AliyunSettings
{
    public string AccessKeyId = "";
    public string AccessKeySecret = "";
    public string Region = "";
    public string OSSHost = "";
    public string TokenDir = "";
    public string RecordDir = "";
    public string MapDir = "";
    public string MapThumbDir = "";
    public string VersionDir = "";
}
