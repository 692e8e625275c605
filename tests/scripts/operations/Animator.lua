local function near(a, b, what) assert(Vector3.Distance(a, b) < 0.02, (what or "") .. tostring(a)) end
local climber = Stage.SceneObject.Instantiate(Stage.PackagedResources.Load("Climber"))
local animator = climber:GetComponent(Stage.Animator)
assert(animator.IsReady)
animator.ApplyRootMotion = true

-- root motion
animator:Play("Turn")
Frames(5)
near(animator.AngularVelocity, Vector3.New(0, math.rad(90), 0))
near(animator.RootPosition, climber.Node.Position)
animator.ApplyRootMotion = false
local before = climber.Node.Position
Frames(1)
near(climber.Node.Position, before)
near(animator.RootPosition, before + animator.DeltaPosition)
assert(Quaternion.Angle(animator.RootRotation, climber.Node.Rotation) > 1)
animator.ApplyRootMotion = true

-- clips and weights
animator:CrossFadeInFixedTime("Climb", 0.4)
Frames(5)
local clips, weights = animator:GetClips(0), animator:GetClipWeights(0)
assert(#clips == 2 and clips[0].Name == "Turn" and clips[1].Name == "Climb")
assert(math.abs(weights[0] - 0.75) < 0.01 and math.abs(weights[1] - 0.25) < 0.01)

-- a hand is on the ledge when the clip has played half
climber.Node.Rotation = Quaternion.Euler(0, 0, 0)
animator:Play("Climb", 0, 0)
local ledge = Vector3.New(3, 2.5, 1)
animator:ReachFor(Stage.IkGoal.RightHand, ledge, 0.5)
assert(animator.IsReaching)
Frames(25)
assert(not animator.IsReaching)
near(climber.Node:Find("Hand").Position, ledge)
animator:ReachFor(Stage.IkGoal.RightHand, ledge)
animator:StopReaching()
assert(not animator.IsReaching)

-- nothing happens once the moment is over, and nobody waits for a climber who was hidden on the way
Frames(5)
before = climber.Node.Position
animator:ReachFor(Stage.IkGoal.RightHand, Vector3.New(90, 0, 0), 0.2)
Frames(1)
assert(not animator.IsReaching and Vector3.Distance(climber.Node.Position, before) < 1)
animator:Play("Climb", 0, 0)
animator:ReachFor(Stage.IkGoal.RightHand, ledge, 0.5)
Frames(5)
climber:SetActive(false)
assert(not animator.IsReaching)

-- playing backwards leads nowhere
climber:SetActive(true)
animator:Play("Climb", 0, 0.4)
Frames(1)
animator:ReachFor(Stage.IkGoal.RightHand, Vector3.New(90, 0, 0), 0.8)
animator.Speed, before = -1, climber.Node.Position
Frames(5)
assert(Vector3.Distance(climber.Node.Position, before) < 1, tostring(climber.Node.Position))
