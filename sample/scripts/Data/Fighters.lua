-- Who fights, and where. An action asks for an animation by one of the client's fixed names; "clips" says what plays for it.
local Fighters = {}

Fighters.Hero = {
    health = 100, radius = 0.35, weight = 1, cry = "HeroHurt",
    clips = { Attack01 = "Slash1", Attack02 = "Slash2", Attack03 = "Slash3", Roll = "Dash", Throw = "Throw", Skill01 = "Channel",
        Skill03 = "Shoot",
        Hit = "Flinch", Skill02 = "Fall", Birth = "GetUp" },
}

-- "flinches" is the lightest blow that breaks off a move, "rest" the seconds between two moves, and "fall" those that it takes to die.
Fighters.Goblin = {
    health = 50, radius = 0.4, weight = 1, speed = 3, sight = 9, rest = 1.1, flinches = "Light", isRagdoll = true, fall = 1.3,
    moves = { "GoblinClub" }, clips = { Attack01 = "Attack" }, call = "GoblinCall", cry = "GoblinHurt", deathCry = "GoblinDeath",
}
Fighters.Boar = {
    health = 100, radius = 0.7, weight = 1.6, speed = 4, sight = 8, rest = 1.2, flinches = "Heavy", fall = 1.4,
    moves = { "BoarCharge" }, clips = { Attack01 = "Attack" }, call = "BoarGrunt", cry = "BoarHurt", deathCry = "BoarDeath",
}
Fighters.Warden = {
    health = 900, radius = 1.4, weight = 30, speed = 1.8, sight = 22, rest = 0.7, fall = 3.2, isBoss = true,
    moves = { "WardenSmash", "WardenSweep", "WardenQuake" }, clips = { Attack01 = "Smash", Attack02 = "Sweep", Skill01 = "Roar" },
    cry = "StoneHit", deathCry = "WardenRoar",
}

-- A kind, x and z. Monsters that live within a few metres of each other attack together.
Fighters.Homes = {
    { "Goblin", -1, 42 }, { "Goblin", 3, 44 }, { "Goblin", 0.5, 46 },
    { "Boar", 18, 47 },
    { "Boar", 38, 52 }, { "Boar", 43, 48 },
    { "Goblin", -3, 64 }, { "Goblin", 1, 66 }, { "Goblin", 4, 63 }, { "Goblin", -1, 68 },
    { "Warden", 0, 94 },
}

return Fighters
