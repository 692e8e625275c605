local stick = Stage.SceneObject.New("Stick", typeof(Stage.RectNode)):AddComponent(typeof(TouchStick))

for operation, value in pairs { Speed = Vector2.New(2, 3), Inertia = Vector2.New(0.5, 0.25), DeadZone = 0.25, EnableX = false, EnableY = false } do
    TouchHub["Set" .. operation]("Stick", value)
    assert(stick[operation] == value and TouchHub["Get" .. operation] "Stick" == value, operation)
end
