local function add(text, width, height)
    local label = Stage.SceneObject.New("Label", Stage.RectNode):AddComponent(TextMesh.TextMeshLabel)
    label.Node.SizeDelta = Vector2.New(width, height)
    label.Font, label.FontSize, label.TextValue = DefaultFont, 20, text
    return label
end
local function equal(a, b) assert(a == b, tostring(a) .. " is not " .. tostring(b)) end

local label = add("one two\nthree", 200, 60)
local size = label:GetPreferredValues(label.TextValue)
label.WordSpacing, label.ParagraphSpacing = 500, 50
local spaced = label:GetPreferredValues(label.TextValue)
equal(spaced.x, size.x + 100)
equal(spaced.y, size.y + 10)

-- The first page has two lines, the second the third one in its own style.
label.WordSpacing, label.ParagraphSpacing, label.TextValue = 0, 0, "<b>1\n2\n3</b>"
label.OverflowMode = TextMesh.TextOverflow.Page
equal(label.TextInfo.PageCount, 2)
equal(label.TextInfo.LineCount, 2)
label.Owner:SetActive(false)
label.PageToDisplay = 2
equal(label.TextInfo.LineCount, 1)
label.Owner:SetActive(true)

local rest = add("", 200, 60)
label.OverflowMode, label.LinkedText = TextMesh.TextOverflow.Linked, rest
label:ForceMeshUpdate()
equal(rest.TextValue, "<b>3</b>")
label.OverflowMode = TextMesh.TextOverflow.Overflow
equal(rest.TextValue, "")

local turned = add("אב", 200, 60)
turned.IsRightToLeft = true
local characters = turned.TextInfo.Characters
assert(characters[0].Cursor.x > characters[1].Cursor.x)

local sheet = TextMesh.StyleSheet.New()
local title, coin = TextMesh.NamedStyle.New(), TextMesh.NamedPicture.New()
title.Name, title.Opening, title.Closing, coin.Name = "title", "<size=40><b>", "</b></size> 5 <picture=coin>", "coin"
sheet.Styles, sheet.Pictures = { title }, { coin }
local shop = add("<style=title>Shop</style>", 300, 60)
shop.StyleSheet = sheet
shop:ForceMeshUpdate()
equal(shop:GetParsedText(), "Shop 5 ")
equal(shop.TextInfo.WordCount, 3)
local picture = shop.Node:Find("Inline Picture")
equal(picture.Rect.Width, 20)
assert(picture.LocalPosition.x > -90 and picture.LocalPosition.x < 0)
shop.Enabled = false
assert(not picture.Owner.ActiveSelf, "a picture goes with its text")
shop.Enabled = true
shop:ForceMeshUpdate()
assert(picture.Owner.ActiveSelf)
shop.TextValue = "Closed"
shop:ForceMeshUpdate()
assert(not picture.Owner.ActiveSelf)
