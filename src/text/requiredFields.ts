type FormField = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement;

function formField(target: EventTarget | null): FormField | undefined {
  return target instanceof HTMLInputElement ||
    target instanceof HTMLTextAreaElement ||
    target instanceof HTMLSelectElement
    ? target
    : undefined;
}

/** Says "fill out this field" in the app's language in the browser's own bubble. Must listen in the capture phase: "invalid" doesn't bubble. */
export function watchRequiredFields(page: Document, message: () => string): void {
  const explained = new Set<FormField>();

  function clear(field: FormField): void {
    field.setCustomValidity("");
    explained.delete(field);
  }

  page.addEventListener(
    "invalid",
    (event) => {
      const field = formField(event.target);
      if (!field?.validity.valueMissing) return;
      field.setCustomValidity(message());
      explained.add(field);
    },
    true,
  );
  page.addEventListener(
    "input",
    (event) => {
      const field = formField(event.target);
      if (field) clear(field);
    },
    true,
  );
  // A field that code fills in fires no "input"; its old message would block the form for good.
  const clearFilled = () => {
    for (const field of explained) if (!field.validity.valueMissing) clear(field);
  };
  page.addEventListener("click", clearFilled, true);
  page.addEventListener("keydown", clearFilled, true);
}
