global using Stage;
global using VQ.Base;
global using AppConst = AppFrame.AppConst;
global using Util = AppFrame.Util;
