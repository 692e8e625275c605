/*
 * Checks NumberConventer in both directions, from digits to Chinese numerals and back, including
 * the messages of the errors it throws.
 */
namespace Client.Tests;

public sealed class NumeralTests
{
    [Theory]
    [InlineData("0", "零")]
    [InlineData("015", "十五")]
    [InlineData("110", "一百一十")]
    [InlineData("1005", "一千零五")]
    [InlineData("100005", "十万零五")]
    [InlineData("1001000", "一百万一千")]
    [InlineData("100000000", "一亿")]
    [InlineData("100001000", "一亿零一千")]
    [InlineData("5000050000", "五十亿零五万")]
    [InlineData("7000000000000000", "七千万亿")]
    [InlineData("8080808080808080", "八千零八十万八千零八十亿八千零八十万八千零八十")]
    [InlineData(" 7.0- ", "负七点零")]
    [InlineData("+.5", "零点五")]
    [InlineData("5.", "五")]
    public void Digits_become_numerals(string digits, string numerals) =>
        Assert.Equal(numerals, NumberConventer.ArabToChn(digits));

    /// <summary>
    /// Sixteen digits still convert in the rows above; seventeen are out of range. Exponents are a
    /// format error.
    /// </summary>
    [Theory]
    [InlineData("1e3", "输入数字的格式不正确。")]
    [InlineData("-10000000000000000", "输入数字太大或太小，超出范围。")]
    public void Bad_numbers_are_errors(string digits, string message) =>
        Assert.Equal(message, Assert.ThrowsAny<Exception>(() => NumberConventer.ArabToChn(digits)).Message);

    /// <summary>
    /// A digit after 万 counts as units, so 三万五 is 30005 and not 35000. Numerals that form no proper
    /// number, such as years read digit by digit, stay as they are.
    /// </summary>
    [Theory]
    [InlineData("一千零一十、三万五、十一亿", "1010、30005、1100000000")]
    [InlineData("九千九百九十九亿二千万三百二十五", "999920000325")]
    [InlineData("万，一万一亿，百姓", "万，一万一亿，百姓")]
    [InlineData("二零二四年，二零零零年，三五天", "二零二四年，二零零零年，三五天")]
    public void Numerals_become_digits(string numerals, string digits) =>
        Assert.Equal(digits, NumberConventer.ChnToArab(numerals));
}
