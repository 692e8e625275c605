local WebRequest = Stage.Web.WebRequest

local function Finish(request)
    request:Send()
    repeat Frames(1) until request.IsDone
    return request
end

local upload = WebRequest.Put(Server, ("x"):rep(100000))
assert(upload.UploadProgress == 0 and upload.UploadedBytes == 0)
Finish(upload)
assert(upload.Error == "" and upload.UploadProgress == 1 and upload.UploadedBytes == 100000, upload.UploadedBytes)

local path = Server .. "moved/moved/"
local near, far = WebRequest.Get(path), WebRequest.Get(path)
near.RedirectLimit, far.RedirectLimit = 2, 1
assert(Finish(near).ResponseCode == 200)
assert(Finish(far).IsHttpError and far.ResponseCode == 307, far.ResponseCode)
