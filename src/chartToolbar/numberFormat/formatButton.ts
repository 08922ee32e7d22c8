import { element } from "../../ui/element";

/** A button that leaves the keyboard focus where it is, so that a label being edited keeps its caret. */
export function formatButton(className: string, onClick: () => void, ...content: (Node | string)[]) {
  const button = element("button", className, ...content);
  button.type = "button";
  button.addEventListener("mousedown", (event) => event.preventDefault());
  button.addEventListener("click", onClick);
  return button;
}
