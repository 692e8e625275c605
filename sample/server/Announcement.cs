/*
 * Builds the current news once and shares that one instance among the logins: Town.Enter puts it
 * into the Welcome reply with the pages of all languages, since a Login names none and the server
 * therefore cannot choose.
 */
namespace SampleServer;

/// <summary>News for all players, by language code. A client opens each id once without being asked.</summary>
public sealed record Announcement(int Id, Dictionary<string, Announcement.Page> Pages)
{
    /// <summary>
    /// Text goes out as written, colour tags and line breaks included. The raw literals below drop
    /// the indentation of their closing quotes, so no line reaches the client with leading spaces.
    /// </summary>
    public sealed record Page(string Title, string Text);

    /// <summary>
    /// New news needs a new Id: a client that has opened number 1 does not open it again by itself,
    /// even if the words change. The keys are sent in capitals as they stand, because the JSON
    /// options rename properties but not dictionary keys.
    /// </summary>
    public static readonly Announcement Current = new(
        1,
        new()
        {
            ["EN"] = new(
                "The summer market is open",
                """
                Welcome to Wellmere, traveller! The stalls around the well are up again, and the mill turns from dawn to dusk.

                <color=#ffd596>Walk</color> with the stick, the arrow keys or a click on the ground.
                <color=#ffd596>Fight</color> on the road north: hold the sword, and step off the red marks.
                <color=#ffd596>Talk</color> to everybody in town: press Enter and write.
                <color=#ffd596>Look into your bag:</color> the guild has packed 10,000 things for you.
                """
            ),
            ["SC"] = new(
                "夏日集市开张了",
                """
                旅人，欢迎来到井湖镇！水井旁的摊位又摆起来了，风车从早转到晚。

                <color=#ffd596>行走：</color>使用摇杆、方向键，或点击地面。
                <color=#ffd596>战斗：</color>北边的路上有怪物。按住长剑攻击，离开红色标记。
                <color=#ffd596>聊天：</color>按回车键，和镇上的人说说话。
                <color=#ffd596>背包：</color>公会为你准备了一万件物品。
                """
            ),
            ["PT"] = new(
                "A feira de verão abriu",
                """
                Boas-vindas a Wellmere, viajante! As barracas voltaram à praça do poço, e o moinho gira de sol a sol.

                <color=#ffd596>Ande</color> com o manete, com as setas ou clicando no chão.
                <color=#ffd596>Lute</color> na estrada do norte: segure a espada e saia das marcas vermelhas.
                <color=#ffd596>Converse</color> com toda a vila: aperte Enter e escreva.
                <color=#ffd596>Abra a bolsa:</color> a guilda guardou 10.000 coisas para você.
                """
            ),
        }
    );
}
