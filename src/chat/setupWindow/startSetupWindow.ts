// The script of relaySetup.html.

import { forwardTrackMessages } from "../../platform/desktopAnalytics";
import { installChromeStub } from "../../platform/extension/chromeStub";
import { offerQuestionSheets } from "../../ui/questions/questionSheets";
import { injectTokens } from "../../ui/style/tokens";
import { bootRelaySetupWindow } from "./bootSetupWindow";

// The imported modules are all evaluated before this first call, so what it installs is there for
// the calls below, not for import-time code.
installChromeStub();
injectTokens();
forwardTrackMessages();
offerQuestionSheets();
void bootRelaySetupWindow();
