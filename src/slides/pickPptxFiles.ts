import { chooseFiles } from "../ui/controls/chooseFile";

const PPTX_TYPES = ".pptx,application/vnd.openxmlformats-officedocument.presentationml.presentation";

/** Lets the user choose PowerPoint files; empty when they cancel. */
export function pickPptxFiles({ multiple = true } = {}): Promise<File[]> {
  return chooseFiles(PPTX_TYPES, { multiple });
}

/** The name that a deck takes from its file. */
export function deckNameOfFile(fileName: string): string {
  return fileName.replace(/\.pptx$/i, "");
}
