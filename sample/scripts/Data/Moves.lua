-- The rules of each move. What a move looks and sounds like is in the action of the same name, in fight/actions.
--
-- A blow lands "at" so many seconds into the move, on the foes within "radius" of a point, and "push"es them back by some metres.
--   ahead   the point is this far in front of the attacker; with "arc", only that many degrees in front of it count
--   lasts   the blow stays dangerous for these seconds, and moves with the attacker
--   flight  the point is where the target is that many seconds later
--   marked  the point is where the target stood at that second of the move
--   hops    the blow strikes the target, and jumps on to so many foes in all, each within "radius" of the last
-- A monster's blows must match the warnings of its action.
local function bolt(flight) return { at = 0.24, flight = flight, radius = 1.5, damage = 13, push = 0.35, effect = "FireBlast", sound = "Blast" } end
local function eruption(marked) return { at = marked + 0.95, marked = marked, radius = 1.9, damage = 14, push = 1.2, effect = "Eruption", sound = "Blast" } end

return {
    -- The hero aims at the best foe within "aim" metres. "next" follows if the same button is pressed again in time.
    Slash1 = { aim = 4.5, next = "Slash2", { at = 0.16, radius = 2.1, arc = 170, damage = 12, push = 0.45, sound = "Cut" } },
    Slash2 = { aim = 4.5, next = "Slash3", { at = 0.15, radius = 2.1, arc = 170, damage = 14, push = 0.45, sound = "Cut" } },
    Slash3 = { aim = 5.5, { at = 0.38, ahead = 1.1, radius = 2.1, damage = 28, push = 2, isHeavy = true, sound = "Crush" } },
    Shot = { aim = 14, range = 10, { at = 0.3, flight = 0.18, radius = 0.7, damage = 15, push = 0.4, sound = "Cut" } }, -- in place of cuts, with a bow
    Dash = { cooldown = 1.2, passes = true },
    Firebolts = { aim = 15, range = 9, cooldown = 4, bolt(0.42), bolt(0.52), bolt(0.62) },
    Lightning = { aim = 11, range = 6, cooldown = 7, { at = 0.22, hops = 5, radius = 7, damage = 32, push = 0.5, isHeavy = true, sound = "Zap" } },
    Stagger = {},
    Fall = {},
    GetUp = {},

    -- A monster begins a move when its foe is "within" so many metres.
    GoblinClub = { within = 1.9, { at = 0.62, radius = 2.1, arc = 100, damage = 8, push = 0.5, sound = "Thump" } },
    BoarCharge = { within = 5.5, passes = true, { at = 0.72, lasts = 0.38, radius = 0.8, damage = 15, push = 2, isHeavy = true, sound = "Crush" } },
    WardenSmash = { within = 4.6, { at = 1.15, ahead = 2.3, radius = 3, damage = 26, push = 3, isHeavy = true, sound = "Crush" } },
    WardenSweep = { within = 4.2, { at = 0.88, radius = 4.8, arc = 200, damage = 18, push = 3.5, isHeavy = true, sound = "Crush" } },
    WardenQuake = { within = 22, cooldown = 9, eruption(0.6), eruption(1.1), eruption(1.6) },
    WardenWake = { within = 0 },
}
