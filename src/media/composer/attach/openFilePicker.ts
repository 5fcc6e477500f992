type FileChoice = "photos" | "camera" | "file";

const ACCEPTED: Record<FileChoice, string> = { photos: "image/*,video/*", camera: "image/*", file: "" };

export function openFilePicker(input: HTMLInputElement, choice: FileChoice): void {
  input.accept = ACCEPTED[choice];
  input.multiple = choice !== "camera";
  if (choice === "camera") input.setAttribute("capture", "environment");
  else input.removeAttribute("capture");
  input.click();
}

/** Empties the field, so that the same file can be chosen again. */
export function takePickedFiles(input: HTMLInputElement): File[] {
  const files = [...(input.files ?? [])];
  input.value = "";
  return files;
}
