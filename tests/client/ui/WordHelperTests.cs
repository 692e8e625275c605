namespace Client.Tests;

/// <summary>The packed word list forbids one word: the tab, which has the character code 9.</summary>
public sealed class WordHelperTests()
    : ArchiveTest(
        ("pack.json", """{ "archives": {} }"""),
        (
            "BadWord.asset.json",
            """
            { "class": "BadWordAssetObject", "Keywords": ["\t"], "Dict": [0, 0, 0, 0, 0, 0, 0, 0, 0, 1],
              "Keys": [0, 1, 0], "Next": [0, 0, 0], "Check": [0, 1, 0], "Guides": [{}, { "guides": [0] }] }
            """
        )
    )
{
    [Theory]
    [InlineData("a\tb", true, "a*b")]
    [InlineData("a b", false, "")]
    public void The_helper_loads_the_list_and_masks_with_it(string text, bool isFound, string masked) =>
        Assert.Equal((isFound, masked), (BadWordHelper.OnInput(text, out string replaced), replaced));
}
