/// <summary>Has no members: the stage's <see cref="Maths"/> serves the client.</summary>
public class MathUtil;
