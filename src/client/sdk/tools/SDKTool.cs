/*
 * Answers script queries about the device and its network, and supplies timestamps, random
 * numbers, hashes and host lookups. GetUserIP tries the network interfaces, then the host name,
 * then settles for a fixed text. The network methods log a failure and return text instead of
 * throwing, so callers must inspect the result. Lookups are synchronous and block the calling
 * thread.
 */
using System.Net;
using System.Net.NetworkInformation;
using System.Net.Sockets;
using System.Security.Cryptography;
using System.Text;

namespace VQ.SDK;

/// <summary>Device and network information, and the pictures that players share.</summary>
public static partial class SDKTool
{
    /// <summary>The device's own IPv4 address, or "null".</summary>
    public static string GetUserIP()
    {
        string result = LastOfInterfaces();
        if (result.Length == 0)
            result = LastOfHostName();
        if (result.Length == 0)
            result = "null";
        SDKLogger.InfoName(nameof(SDKTool), "GetUserIP = {0}", result);
        return result;
    }

    private static string LastOfInterfaces()
    {
        string result = "";
        try
        {
            // The filters run lazily inside the loop, so a failure on one interface leaves the
            // result of those before it. The last address listed wins, since each overwrites the
            // one before.
            IEnumerable<IPAddress> addresses = NetworkInterface
                .GetAllNetworkInterfaces()
                .Where(network => network.Supports(NetworkInterfaceComponent.IPv4))
                .SelectMany(network => network.GetIPProperties().UnicastAddresses, (_, unicast) => unicast.Address)
                .Where(address => address.AddressFamily == AddressFamily.InterNetwork);
            // Addresses found before a failure are still used.
            foreach (IPAddress address in addresses)
                result = address.ToString();
        }
        catch (Exception error)
        {
            SDKLogger.ExcName(nameof(SDKTool), error);
        }
        return result;
    }

    private static string LastOfHostName()
    {
        try
        {
            IPAddress[] addressList = Dns.GetHostAddresses(Dns.GetHostName());
            SDKLogger.InfoName(nameof(SDKTool), "addressList.Length = {0}", addressList.Length);
            foreach (IPAddress address in addressList)
                SDKLogger.InfoName(nameof(SDKTool), "address = {0}", address);
            // A single address counts as no result and gives "", which GetUserIP turns into
            // "null".
            return addressList.Length >= 2 ? addressList[^1].ToString() : "";
        }
        catch (Exception error)
        {
            SDKLogger.ExcName(nameof(SDKTool), error);
            return "";
        }
    }

    public static string GetUserDevice() => SystemInfo.DeviceModel;

    public static string GetUserOS() => SystemInfo.OperatingSystem;

    /// <summary>Seconds since 1970; a date outside 32 bits is an error.</summary>
    public static int GetTimestamp(DateTime date) => Convert.ToInt32((date - DateTime.UnixEpoch).TotalSeconds);

    /// <summary>
    /// Takes UTC because the subtraction in GetTimestamp ignores the kind of date. One day after
    /// the epoch gives 86400; fractions are rounded, not cut.
    /// </summary>
    public static int GetTimestampNow() => GetTimestamp(DateTime.UtcNow);

    /// <summary>
    /// The upper bound is exclusive, so the largest result is 99999998.
    /// </summary>
    public static int GetRandomNumber() => Random.Shared.Next(1, 99999999);

    /// <summary>
    /// Hashes the UTF-8 bytes into 32 lowercase hex digits. Null and empty text return "" without
    /// hashing.
    /// </summary>
    public static string GetLowerMD5(string? str)
    {
        if (string.IsNullOrEmpty(str))
            return "";
        try
        {
            return Convert.ToHexStringLower(MD5.HashData(Encoding.UTF8.GetBytes(str)));
        }
        catch (CryptographicException error)
        {
            SDKLogger.ExcName(nameof(SDKTool), error);
            return "";
        }
    }

    /// <summary>Returns the first address of the URL's host, or the error message.</summary>
    public static string UrlToIp(string url)
    {
        try
        {
            IPAddress[] found = Dns.GetHostAddresses(new Uri(url).Host);
            // The throw is caught just below, so a host without addresses also ends as returned
            // text.
            return found.Length > 0 ? found[0].ToString() : throw new InvalidOperationException("获取IP失败");
        }
        catch (Exception error)
        {
            DebugLog.Error("url error " + error.Message);
            return error.ToString();
        }
    }

    /// <summary>All addresses of the URL's host, each after a ";".</summary>
    public static string UrlToIp_New(string? url)
    {
        if (string.IsNullOrEmpty(url))
            return "";
        try
        {
            string host = new Uri(url).Host;
            // Two addresses a and b give ";a;b". An empty host is stopped here because the lookup
            // would answer it with the local machine's own addresses.
            return host.Length == 0 ? "" : string.Concat(Dns.GetHostAddresses(host).Select(address => ";" + address));
        }
        catch (Exception error)
        {
            DebugLog.Error(error);
            return "";
        }
    }
}
