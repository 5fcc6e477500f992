interface PrintedCode {
  title: string;
  text?: string;
  code: string;
}

const STYLE = `
  body { font-family: system-ui, sans-serif; padding: 24px; }
  pre { white-space: pre-wrap; overflow-wrap: anywhere; border: 1px solid #dddddd; border-radius: 8px; padding: 16px; font-size: 16px; }
`;

/** Opens the print dialog on a page of its own. False when the browser lets no window open. */
export function printBackupCode({ title, text, code }: PrintedCode): boolean {
  const page = window.open("", "_blank");
  if (!page) return false;
  const { document } = page;
  document.title = title;
  const add = (parent: Element, tag: string, content: string) => {
    const element = document.createElement(tag);
    element.textContent = content;
    parent.append(element);
  };
  add(document.head, "style", STYLE);
  add(document.body, "h1", title);
  if (text) add(document.body, "p", text);
  add(document.body, "pre", code);
  document.close();
  page.focus();
  page.print();
  return true;
}
