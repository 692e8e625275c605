/// <summary>The texts of the server's result codes.</summary>
public class Network : ScriptComponent
{
    public IReadOnlyDictionary<int, string> _ErrorCode { get; } =
        new Dictionary<int, string>
        {
            [-3] = "校验错误",
            [-2] = "未知错误",
            [-1] = "数据库错误",
            [0] = "成功",
            [2] = "用户不存在",
            [3] = "用户无效",
            [4] = "密码错误",
            [5] = "用户已存在",
            [6] = "玩家重名",
            [7] = "玩家名字太长",
            [8] = "用户名或密码错误",
            [9] = "用户名格式错误",
            [10] = "角色不存在",
            [11] = "未选择职业",
            [12] = "角色名称不能包含非法字符",
            [13] = "密码长度错误",
            [14] = "角色名字必须为2-6个汉字",
        };
}
