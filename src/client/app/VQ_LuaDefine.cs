/// <summary>Lets scripts ask which platform and kind of build they run on.</summary>
public static class VQ_LuaDefine
{
    public static bool STAGE_ANDROID() => true;

    public static bool STAGE_IOS() => false;

    public static bool STAGE_EDITOR() => false;

    public static bool STAGE_STANDALONE() => false;

    public static bool NoSDK() => false;

    public static bool NoVoiceChat() => false;

    public static bool LANGUAGE_TC() => false;

    public static bool REGION_KR() => false;

    public static bool OpenLoginHelp() => false;

    public static bool DONWLOAD_WHILE_PLAYING() => true;

    public static int GetREGION_ID() => 4;

    public static bool GetPCSDKORSTREAM() => false;
}
