// The tray icon for Linux panels: a StatusNotifierItem, with a menu that the panel draws (dbusmenu).

import { interface as dbus, type MessageBus, Variant } from "@jellybrick/dbus-next";
import type { Remote } from "./sessionBus";
import type { Tray, TrayLook, TrayMenuItem, TrayOptions } from "./shell";

type Watcher = Remote<{ RegisterStatusNotifierItem(name: string): Promise<void> }>;

const { Interface, method, property, signal, ACCESS_READ } = dbus;
const WATCHER = "org.kde.StatusNotifierWatcher";
const MENU_PATH = "/MenuBar";
/**
 * Declares a property that the panel can read but not set, with its D-Bus type.
 */
const read = (signature: string) => property({ signature, access: ACCESS_READ });

export async function exportStatusNotifier(
  bus: MessageBus,
  look: TrayLook,
  onClick: TrayOptions["onClick"],
): Promise<Tray> {
  const name = `org.kde.StatusNotifierItem-${process.pid}-1`;
  const item = new StatusNotifierItem(look, onClick);
  const menu = new TrayMenu(look.menu);
  bus.export("/StatusNotifierItem", item);
  bus.export(MENU_PATH, menu);
  // The objects are exported before the name is requested and registered, so a panel that looks
  // them up at once finds them.
  await bus.requestName(name, 0);

  const register = async () => {
    const watcher = await bus.getProxyObject(WATCHER, "/StatusNotifierWatcher");
    await watcher.getInterface<Watcher>(WATCHER).RegisterStatusNotifierItem(name);
  };
  // Fails while no panel is running, and is repeated when one appears.
  const tryToRegister = () => void register().catch(() => undefined);
  const daemon = await bus.getProxyObject("org.freedesktop.DBus", "/org/freedesktop/DBus");
  // The signal reports each change of a name's owner. A new owner is given only when somebody has
  // taken the name, so a panel that quits causes no attempt.
  daemon.getInterface("org.freedesktop.DBus").on("NameOwnerChanged", (changed, _old, owner) => {
    if (changed === WATCHER && owner) tryToRegister();
  });
  // Comes after the subscription, so a panel that starts in between isn't missed.
  tryToRegister();

  return {
    show(next) {
      item.show(next);
      menu.show(next.menu);
    },
    destroy: () => void bus.releaseName(name).catch(() => undefined),
  };
}

class StatusNotifierItem extends Interface {
  @read("s") Category = "ApplicationStatus";
  @read("s") Id = "plovinta";
  @read("s") Title = "Plovinta";
  @read("s") Status = "Active";
  @read("b") ItemIsMenu = false;
  @read("o") Menu = MENU_PATH;

  constructor(
    private look: TrayLook,
    private readonly onClick: TrayOptions["onClick"],
  ) {
    super("org.kde.StatusNotifierItem");
  }

  show(look: TrayLook) {
    const before = this.look;
    this.look = look;
    // Images are compared by reference: a new object signals even with equal pixels, and pixels
    // changed in place don't. The look is replaced first, because the signals carry no data and
    // the panel reads the properties afterwards.
    if (look.image !== before.image) this.NewIcon();
    if (look.tooltip !== before.tooltip) this.NewToolTip();
  }

  @read("a(iiay)") get IconPixmap() {
    const { sizePx, argb } = this.look.image;
    // A list of pictures, each with width, height and bytes; only one size is offered.
    return [[sizePx, sizePx, Buffer.from(argb)]];
  }

  @read("(sa(iiay)ss)") get ToolTip() {
    return ["", [], this.look.tooltip, ""];
  }

  @method({ inSignature: "ii" }) Activate(x: number, y: number) {
    this.onClick({ x, y });
  }

  @signal() NewIcon() {}
  @signal() NewToolTip() {}
}

/** The root has the id 0, and its items follow from 1. */
class TrayMenu extends Interface {
  @read("u") Version = 3;
  @read("s") Status = "normal";
  private revision = 1;

  constructor(private items: readonly TrayMenuItem[]) {
    super("com.canonical.dbusmenu");
  }

  show(items: readonly TrayMenuItem[]) {
    // JSON leaves out the `run` functions, so items that differ only in those cause no signal.
    // They are still stored, and a click runs the newest one.
    const hasChanged = JSON.stringify(items) !== JSON.stringify(this.items);
    this.items = items;
    if (!hasChanged) return;
    this.revision += 1;
    this.LayoutUpdated();
  }

  /**
   * With two items, parent 0 gets children with the ids 1 and 2. Any other parent gets an empty
   * list, as there are no submenus. The outer array holds the two return values, revision and
   * layout.
   */
  @method({ inSignature: "iias", outSignature: "u(ia{sv}av)" }) GetLayout(parent: number) {
    const children = this.items.map(
      (_, i) => new Variant("(ia{sv}av)", [i + 1, this.propertiesOf(i + 1), []]),
    );
    return [this.revision, [parent, this.propertiesOf(parent), parent === 0 ? children : []]];
  }

  @method({ inSignature: "aias", outSignature: "a(ia{sv})" }) GetGroupProperties(ids: number[]) {
    return ids.map((id) => [id, this.propertiesOf(id)]);
  }

  @method({ inSignature: "isvu" }) Event(id: number, event: string) {
    // Id 1 is the item at index 0. The root's id 0 leads to index -1, which holds nothing, so an
    // event on it is ignored.
    const item = this.items[id - 1];
    if (event === "clicked" && item && item !== "separator") item.run();
  }

  @method({ inSignature: "a(isvu)", outSignature: "ai" }) EventGroup(events: [number, string][]) {
    for (const [id, event] of events) this.Event(id, event);
    return [];
  }

  /**
   * Tells the panel that it needn't fetch the layout again before opening the menu; changes are
   * announced by `LayoutUpdated`.
   */
  @method({ inSignature: "i", outSignature: "b" }) AboutToShow() {
    return false;
  }

  @signal({ signature: "ui" }) LayoutUpdated() {
    // Parent 0 means that the whole menu is to be read again.
    return [this.revision, 0];
  }

  private propertiesOf(id: number): Record<string, Variant> {
    const item = this.items[id - 1];
    // The root has no entry in `items`, and is described as the holder of a submenu.
    if (!item) return { "children-display": new Variant("s", "submenu") };
    return item === "separator"
      ? { type: new Variant("s", "separator") }
      : { label: new Variant("s", item.label) };
  }
}
