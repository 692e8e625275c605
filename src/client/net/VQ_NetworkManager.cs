using VQ.TCP;

namespace VQ.Manager;

/// <summary>Connects scripts to the server whose address they stored in <see cref="AppConst"/>.</summary>
public class VQ_NetworkManager : VQ_SingletonSceneObject<VQ_NetworkManager>
{
    private static GameSocket Socket => GameSocket.GetInstance();

    /// <summary>
    /// Returns at once; the outcome arrives as a connection event. Messages sent meanwhile wait for the server.
    /// </summary>
    public void SendWorldConnect()
    {
        Socket.SetWorldAddr(AppConst.SocketAddress, AppConst.SocketPort);
        Socket.BeginConnectWorld();
    }

    /// <summary>True while connecting, too.</summary>
    public bool IsWorldConnected() => Socket.IsWorldConnected();

    public bool IsNativeWorldConnected() => Socket.IsNativeWorldConnected();

    public void CloseWorld() => Socket.CloseWorld();

    public void CloseBattle() => Socket.CloseBattle();
}
