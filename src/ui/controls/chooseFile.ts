/** Lets the user choose files. `accept` lists file endings and types; empty when they choose none. */
export function chooseFiles(accept: string, { multiple = false } = {}): Promise<File[]> {
  const input = document.createElement("input");
  Object.assign(input, { type: "file", accept, multiple });
  return new Promise((resolve) => {
    input.addEventListener("change", () => resolve([...(input.files ?? [])]));
    input.addEventListener("cancel", () => resolve([]));
    input.click();
  });
}
