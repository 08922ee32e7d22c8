// The Studio page: signs in, lets its window come forward, and shows who is signed in.
import { adoptSession, getAccessToken } from "../../deck/session/session";
import { currentSession, type Session } from "../../deck/session/storedSession";
import { type DesktopBridge, desktopBridge } from "../../ui/desktopBridge";
import { injectStyle } from "../../ui/injectStyle";

const STYLE = `
.pvs-start { display: grid; place-items: center; min-height: 100vh; font: 14px/1.5 var(--pv-font-sans, sans-serif); }
.pvs-start p { margin: 0; color: var(--pv-text-secondary); }
`;

async function startRenderer() {
  const bridge = desktopBridge();
  const session = bridge ? await signedInSession(bridge) : currentSession();
  bridge?.editorReady();

  injectStyle("pvs-start-styles", STYLE);
  const account = document.createElement("p");
  account.textContent = session ? `Signed in as ${session.email}` : "Not signed in";
  const page = document.createElement("main");
  page.className = "pvs-start";
  page.append(account);
  document.getElementById("app")?.replaceChildren(page);
}

async function signedInSession(bridge: DesktopBridge): Promise<Session | null> {
  if (currentSession()) await getAccessToken();
  const stored = currentSession();
  if (stored) return stored;
  return new Promise((resolve) => {
    bridge.onAuthUrl((url) => {
      const fields = new URLSearchParams(new URL(url).hash.slice(1));
      const session = adoptSession({
        ...Object.fromEntries(fields),
        expiresAt: Number(fields.get("expiresAt")) || null,
      });
      if (session) resolve(session);
      else void bridge.signIn();
    });
    void bridge.signIn();
  });
}

void startRenderer();
