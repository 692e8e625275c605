namespace VQEngine.Engine.Event.System;

/// <summary>The messages that the client itself handles. Any other name can be used as text.</summary>
public enum VQ_EvnetTypeE
{
    LogCustomEventDot,
    Text_i18n,
    SetDefaultFont,
}
