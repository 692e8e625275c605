using System.Globalization;
using System.Text;
using System.Text.RegularExpressions;

/// <summary>Converts between decimal digits and Chinese numerals.</summary>
public partial class NumberConventer
{
    private const string chnText = "零一二三四五六七八九";
    private const string chnDigit = "十百千万亿";
    private const decimal Limit = 1e16m;

    [GeneratedRegex($"[{chnText}{chnDigit}]+")]
    private static partial Regex Numerals { get; }

    [GeneratedRegex($"^(?![百千])(?:([{chnText}十百千]+)亿)?(?:([{chnText}十百千]+)万)?([{chnText}十百千]+)?$")]
    private static partial Regex Sections { get; }

    /// <summary>Finds a digit without its unit, as in the year 二零二四. Such a run is not a number.</summary>
    [GeneratedRegex($"[^零{chnDigit}][{chnText}]")]
    private static partial Regex BareDigits { get; }

    /// <summary>Writes a decimal number in Chinese numerals: "-12.05" becomes 负十二点零五.</summary>
    /// <exception cref="FormatException">The text is not a number.</exception>
    /// <exception cref="OverflowException">The number has more than 16 integer digits.</exception>
    public static string ArabToChn(string strDigit)
    {
        if (!decimal.TryParse(strDigit, NumberStyles.Number, CultureInfo.InvariantCulture, out decimal value))
            throw new FormatException("输入数字的格式不正确。");
        if (Math.Abs(value) >= Limit)
            throw new OverflowException("输入数字太大或太小，超出范围。");

        string sign = strDigit.Contains('-') ? "负" : "";
        string[] parts = strDigit.Replace("-", "").Replace("+", "").Trim().TrimEnd('\0').Split('.');
        string integral = parts[0].Length == 0 ? "零" : ConvertIntegral(parts[0]);
        return sign + integral + (parts is [_, { Length: > 0 } fraction] ? "点" + ConvertFractional(fraction) : "");
    }

    /// <summary>
    /// Replaces each run of Chinese numerals with digits. Runs that are not numbers stay as they are.
    /// </summary>
    public static string ChnToArab(string word) => Numerals.Replace(word, run => Word2Number(run.Value));

    private static string ConvertFractional(string digits) =>
        string.Concat(digits.Select(digit => chnText[digit - '0']));

    private static string ConvertIntegral(string number)
    {
        string digits = long.Parse(number, CultureInfo.InvariantCulture).ToString(CultureInfo.InvariantCulture);
        if (digits == "0")
            return "零";
        StringBuilder words = new();
        bool hasPendingZero = false;
        for (int i = 0; i < digits.Length; i++)
        {
            int power = digits.Length - 1 - i;
            if (digits[i] != '0')
            {
                // A run of zeros inside a group of four digits is read as one 零.
                words.Append(hasPendingZero ? "零" : "").Append(chnText[digits[i] - '0']);
                if (power % 4 > 0)
                    words.Append(chnDigit[power % 4 - 1]);
            }
            hasPendingZero = digits[i] == '0' && power % 4 > 0;
            if (power > 0 && power % 4 == 0)
                words.Append(power == 8 ? '亿' : '万');
        }

        // An empty ten-thousands group is read as 零 too, unless the number ends there.
        string text = words.Replace("亿万零", "亿零").Replace("亿万", "亿零").ToString().TrimEnd('零');
        return text.StartsWith("一十", StringComparison.Ordinal) ? text[1..] : text;
    }

    private static string Word2Number(string run)
    {
        Match sections = Sections.Match(run);
        if (!sections.Success || BareDigits.IsMatch(run))
            return run;
        long value =
            foh(sections.Groups[1].Value) * 100_000_000L
            + foh(sections.Groups[2].Value) * 10_000L
            + foh(sections.Groups[3].Value);
        return value.ToString(CultureInfo.InvariantCulture);
    }

    /// <summary>Returns the value of a section below ten thousand.</summary>
    private static int foh(string section)
    {
        int value = section.StartsWith('十') ? 10 : 0;
        section = section.Replace("零", "");
        if (section.Length > 0)
            value += Math.Max(0, chnText.IndexOf(section[^1]));
        return value + 10 * DigitBefore('十') + 100 * DigitBefore('百') + 1000 * DigitBefore('千');

        int DigitBefore(char unit)
        {
            for (int i = 1; i < section.Length; i++)
                if (section[i] == unit && chnText.IndexOf(section[i - 1]) is > 0 and var digit)
                    return digit;
            return 0;
        }
    }
}
