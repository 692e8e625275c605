/*
 * Checks the event system and the commands registered with it. A message finds its handler by
 * name, the handler runs, and the message is emptied afterwards. Handler stands in for a real
 * command and lets each test choose what happens on handling, while the outcome of failures and of
 * the client's own commands is read from the log.
 */
using Stage;
using VQEngine.Engine.Event.Command;
using VQEngine.Engine.Event.System;

namespace Client.Tests;

public sealed class EventTests : HostTest
{
    private sealed class Handler(Action<IMessage> handle) : IEvent
    {
        public int Added;

        public void OnAddEvent() => Added++;

        public void OnHandle(IMessage msg) => handle(msg);

        /// <summary>
        /// Throws on purpose, so that removal is shown to succeed even when the handler objects.
        /// </summary>
        public void OnRemove() => throw new InvalidOperationException("stays?");
    }

    [Fact]
    public void A_handled_message_is_emptied_and_an_unknown_one_is_not()
    {
        string heard = "";
        VQ_EventSystem events = VQ_EventSystem.GetInstance();
        events.AddEvent("Text_i18n", new Handler(msg => heard = $"{msg.Name} {msg.Body} {msg.Type}"));
        // The handler must read the message while it runs: by the time SetDataAutoFire returns,
        // name, body and type are already cleared.
        VQ_EventMessage message = VQ_EventMessage.NewEventMessage();
        message.SetDataAutoFire(VQ_EvnetTypeE.Text_i18n, 5, "t");
        Assert.Equal("Text_i18n 5 t", heard);
        Assert.Equal("Notification Name: \nBody:null\nType:", message.ToString());

        // No handler is registered for the value 7, so the message keeps its content. Its name is
        // the number because the enum has no name for it.
        VQ_EventMessage other = new((VQ_EvnetTypeE)7, "body");
        events.Handle(other);
        Assert.Equal(("7", "body"), (other.Name, other.Body));
    }

    [Fact]
    public void The_first_handler_stays_and_errors_do_not_reach_the_sender()
    {
        VQ_EventSystem events = VQ_EventSystem.GetInstance();
        Handler first = new(_ => throw new IOException());
        Handler second = new(_ => { });
        events.AddEvent("x", first);
        events.AddEvent("x", second);
        Assert.Equal((1, 0), (first.Added, second.Added));
        events.Handle(new VQ_EventMessage("x"));
        events.RemoveEvent("x");
        Assert.Null(events.GetEvent("x"));
        // One error comes from handling and one from OnRemove. Both are caught and logged, and the
        // handler is gone all the same.
        Assert.Equal(
            2,
            Log.Count(line => line.Kind == LogKind.Error && line.Text.Contains("event [ x ] fail! Exception: "))
        );
    }

    /// <summary>
    /// Bodies of the wrong type, broken JSON and null end in a log line, not in an exception. The
    /// last row leaves out font A, which therefore shows as a blank in the message.
    /// </summary>
    [Theory]
    [InlineData(VQ_EvnetTypeE.LogCustomEventDot, "detail", "actId = id, arg = detail")]
    [InlineData(VQ_EvnetTypeE.LogCustomEventDot, 5, "Handle event [ LogCustomEventDot ] fail!")]
    [InlineData(
        VQ_EvnetTypeE.Text_i18n,
        "{ no",
        "VQ_Command_Text_i18n Handle Fail, proto Parse failure,proto [FontChangeInfo]"
    )]
    [InlineData(VQ_EvnetTypeE.SetDefaultFont, null, "VQ_Command_SetDefaultFont Handle Fail, set default font fail")]
    [InlineData(VQ_EvnetTypeE.SetDefaultFont, """{ "DefaultFontB": "Bold" }""", "指定字体A  指定字体B Bold")]
    public void The_clients_own_commands_tell_what_they_made_of_a_body(VQ_EvnetTypeE kind, object? body, string told)
    {
        JavaBridge.World = new Phone.PhoneWorld();
        VQ_CommandManager.InitCommand();
        VQ_EventMessage.NewEventMessage().SetDataAutoFire(kind, body, "id");
        Assert.Contains(Log, line => line.Text.Contains(told));
    }
}
