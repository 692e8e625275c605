namespace Phone;

/// <summary>The class that holds the running activity.</summary>
internal sealed class ActivityHolder : JavaClass
{
    public ActivityHolder()
        : base(Stage.JavaBridge.ActivityHolder) => Holds("currentActivity", new Activity());

    private sealed class Activity : JavaClass
    {
        public Activity()
            : base("stage.phone.Activity") => Gives("SDKGetUserMac()S", _ => DeviceSdk.MacAddress);
    }
}
