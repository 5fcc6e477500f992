/* At a click: loads the renderer and the file side by side, and draws the first page. The address says which and how wide. */
const asked = new URLSearchParams(location.search);

async function fetchFile(): Promise<ArrayBuffer> {
  const response = await fetch(asked.get("path") ?? "", { headers: { Authorization: `Bearer ${asked.get("token")}` } });
  return response.arrayBuffer();
}

document.querySelector("button")?.addEventListener("click", async () => {
  const [{ drawFirstPage }, data] = await Promise.all([import("./drawFirstPage.ts"), fetchFile()]);
  await drawFirstPage(data, Number(asked.get("width")));
});
