/*
 * Checks by reflection that each method of TaviBaseSDK, called on the listener, reaches the object
 * installed in the manager's mTaviSDK under the same name and with its arguments in order. An
 * operation added to the interface is covered without a change here, but the listener must have a
 * method of that name.
 */
using System.Reflection;
using VQ.SDK;

namespace Client.Tests;

public class RegionalEditionTests : SdkTest
{
    /// <summary>
    /// DispatchProxy routes calls on the generated object to Invoke, which keeps the latest one as
    /// text.
    /// </summary>
    public class Recorder : DispatchProxy
    {
        public string Last { get; private set; } = "";

        protected override object? Invoke(MethodInfo? method, object?[]? arguments) =>
            Last = $"{method!.Name} {string.Join(' ', arguments!)}";
    }

    [Fact]
    public void Listener_and_manager_pass_every_operation_to_the_one_of_its_name()
    {
        TaviBaseSDKListener listener = TaviBaseSDKListener.GetInstance();
        listener.Login(); // nothing is installed yet
        TaviBaseSDK installed = TaviBaseSDKManager.GetInstance().mTaviSDK = DispatchProxy.Create<
            TaviBaseSDK,
            Recorder
        >();
        foreach (MethodInfo operation in typeof(TaviBaseSDK).GetMethods())
        {
            MethodInfo own = typeof(TaviBaseSDKListener).GetMethod(operation.Name)!;
            // Parameter names serve as the argument values, so swapped arguments would show; this
            // works only while the parameters accept strings.
            object?[] given = [.. own.GetParameters().Select(parameter => parameter.Name)];
            own.Invoke(listener, given);
            string expected = operation.Name == "OnGameAwake" ? "S_TaviBaseSDKListener" : string.Join(' ', given);
            Assert.Equal($"{operation.Name} {expected}", ((Recorder)installed).Last);
        }
    }
}
