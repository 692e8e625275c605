local floor = Stage.SceneObject.New("Floor"):AddComponent(Stage.BoxCollider)
floor.Size = Vector3.New(20, 1, 20)
local gate = Stage.SceneObject.New("Gate"):AddComponent(Stage.BoxCollider)
gate.Node.Position, gate.Size, gate.IsTrigger = Vector3.New(0, 2, 0), Vector3.New(20, 1, 20), true
local wind = Stage.SceneObject.New("Wind"):AddComponent(Stage.WindField)
wind.Node.Rotation, wind.Speed = Quaternion.Euler(0, 90, 0), 2

local function add(name)
    local system = Stage.SceneObject.New(name):AddComponent(Stage.ParticleSystem)
    system.Main.Space, system.Main.Speed = Stage.ParticleSpace.World, Stage.ParticleAmount.New(0)
    system.Emission.Rate, system.Shape.Enabled = Stage.ParticleAmount.New(0), false
    return system
end
local rain, splash = add("Rain"), add("Splash")
rain.Node.Position = Vector3.New(0, 4, 0)
rain.Main.Gravity, rain.OverLife.Wind = 1, Stage.ParticleAmount.New(0.5)
rain.Collision.Enabled, rain.Collision.LifetimeLoss = true, Stage.ParticleAmount.New(1)
rain.Triggers.Enabled, rain.Trails.Enabled = true, true
splash.Emission.Bursts = { Stage.ParticleBurst.New(0, Stage.ParticleAmount.New(2)) }
local hit = Stage.SubEmitter.New()
hit.Emitter, hit.Start = splash, Stage.SubEmitterStart.Hit
hit.Inherits = Stage.SubEmitterInherit.Size
rain.Main.Size, splash.Main.Size = Stage.ParticleAmount.New(0.5), Stage.ParticleAmount.New(3)
rain.SubEmitters = { hit }

local seen = {}
rain.ContactsMade = rain.ContactsMade + function()
    local contacts = rain.Contacts
    for i = 0, #contacts - 1 do
        seen[#seen + 1] = contacts[i].Kind:ToString() .. " " .. contacts[i].Collider.Name
    end
end
rain:Emit(1)
Frames(60)
assert(table.concat(seen, ", ") == "Entered Gate, Left Gate, Hit Floor", table.concat(seen, ", "))
assert(rain.ParticleCount == 0 and splash.ParticleCount == 2)
assert(splash:GetParticles()[0].Position.x > 0.2)
assert(splash:GetParticles()[0].StartSize.x == 1.5)

rain:Emit(3)
rain:StartSubEmitter(0)
assert(splash.ParticleCount == 8)

-- what is born inside a trigger enters it, in a new system too
local drop, entered = add("Drop"), 0
drop.Node.Position, drop.Triggers.Enabled = Vector3.New(0, 2, 0), true
drop.ContactsMade = drop.ContactsMade + function() entered = entered + #drop.Contacts end
drop:Emit(1)
Frames(1)
assert(entered == 1)

-- a leaf above the middle of a whirl that blows along +z is carried to the left
wind.Node.Rotation, wind.Speed, wind.Swirl = Quaternion.Euler(0, 0, 0), 0, 3
drop:Clear()
drop.OverLife.Wind = Stage.ParticleAmount.New(5)
drop:Emit(1)
Frames(3)
assert(drop:GetParticles()[0].Position.x < -0.01)
