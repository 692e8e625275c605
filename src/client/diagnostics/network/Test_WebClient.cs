/// <summary>The same probe as <see cref="TestWebClient"/>, for scenes that know it by this name.</summary>
public class Test_WebClient : TestWebClient;
