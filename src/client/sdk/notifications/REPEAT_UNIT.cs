namespace VQ.SDK;

/// <summary>The interval at which a notification repeats. No platform uses it at present.</summary>
public enum REPEAT_UNIT
{
    Null = 2,
    Year = 4,
    Month = 8,
    Day = 16,
    Hour = 32,
    Minute = 64,
    Second = 128,
    Week = 256,
    Weekday = 512,
    WeekdayOrdinal = 1024,
    Quarter = 2048,
}
