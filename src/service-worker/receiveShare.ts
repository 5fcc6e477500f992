import { SHARE_FILE_NAME_HEADER, SHARE_INBOX, SHARE_INBOX_FILE, SHARE_INBOX_TEXT } from "./protocol.ts";

/** Keeps what another app shares until the page takes it. Whatever happens, the user gets to the chats. */
export async function receiveShare(request: Request): Promise<Response> {
  try {
    await keepShare(await request.formData());
  } catch (error) {
    console.error("[sw] Couldn't keep a share:", error);
  }
  return Response.redirect("./chats?shared=1", 303);
}

async function keepShare(form: FormData): Promise<void> {
  const inbox = await caches.open(SHARE_INBOX);
  // A share that nobody took gives way to the new one.
  for (const entry of await inbox.keys()) await inbox.delete(entry);

  await inbox.put(SHARE_INBOX_TEXT, new Response(sharedText(form), { headers: { "content-type": "text/plain" } }));
  const files = form.getAll("files").filter((value) => value instanceof File);
  for (const [index, file] of files.entries()) {
    const headers = {
      "content-type": file.type || "application/octet-stream",
      [SHARE_FILE_NAME_HEADER]: encodeURIComponent(file.name),
    };
    const keep = (body: File | null) => inbox.put(`${SHARE_INBOX_FILE}${index}`, new Response(body, { headers }));
    // One that finds no room leaves its name: the page tells its user which files are empty.
    await keep(file).catch(() => keep(null));
  }
}

function sharedText(form: FormData): string {
  return ["title", "text", "url"]
    .map((field) => form.get(field))
    .filter((value) => typeof value === "string" && value.trim() !== "")
    .join("\n");
}
