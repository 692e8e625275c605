/*
 * Checks how VQ_Config reads INI text from UTF-8 bytes and answers lookups of the form
 * section@key.
 */
using System.Text;
using VQ.IO;

namespace Client.Tests;

public sealed class ConfigTests
{
    private static VQ_Config Load(string text)
    {
        VQ_Config config = new();
        config.LoadConfigINI(Encoding.UTF8.GetBytes(text));
        return config;
    }

    /// <summary>
    /// A missing key gives null, but a lookup without exactly one @ gives an empty text. Spaces
    /// inside keys vanish, values split at the first equals sign, and a reopened section is merged.
    /// </summary>
    [Theory]
    [InlineData("Engine@EnableUseBundle", "true")]
    [InlineData("Engine@Url", "http://a/?x=1")]
    [InlineData("Engine@e", "")]
    [InlineData("Engine@no", null)]
    [InlineData("engine@Url", null)]
    [InlineData("Engine", "")]
    [InlineData("Engine@a@b", "")]
    public void Values_are_found_by_section_and_key(string key, string? value) =>
        Assert.Equal(
            value,
            Load("\uFEFF[Engine]\r\n# note\n Enable Use Bundle = true\nUrl=http://a/?x=1\n[B]\nk=1\n[Engine]\ne=\n")
                .GetValue(key)
        );

    [Theory]
    [InlineData("x=1")]
    [InlineData("[A]\nx=1\n[A]\nx=2")]
    [InlineData("[A] # note")]
    [InlineData("[A]\nno value")]
    public void Bad_lines_are_errors(string text) => Assert.Throws<FormatException>(() => Load(text));
}
