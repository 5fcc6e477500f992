/*
 * Gives debianMirror the texts of apt source files, in both forms that apt knows, and compares the
 * mirror it picks with the expected one.
 */
import { describe, expect, it } from "vitest";
import { debianMirror } from "./debianMirror.ts";

/**
 * Has "debian-archive" in its name, which debianMirror asks of a source that states its key.
 */
const KEYRING = "/usr/share/keyrings/debian-archive-keyring.gpg";

describe("debianMirror", () => {
  // In the second row the first source has no "debian" in its address, the next is signed with
  // another key and the third is the security archive. The fourth wins, though a remark and a
  // folded line split its address from its field name; the slash at its end is kept.
  it.each<[string, string[], ReturnType<typeof debianMirror>]>([
    [
      "a source a line, with options and a remark",
      [
        `# deb http://old.example/debian stable main\ndeb [arch=amd64 signed-by=${KEYRING}] http://mirror.example/debian bookworm main contrib # ours`,
      ],
      { uri: "http://mirror.example/debian", keyring: KEYRING },
    ],
    [
      "paragraphs of fields, after third parties and the security archive",
      [
        "deb https://packages.example/apt cloud-sdk-bookworm main",
        "Types: deb\nURIs: https://other.example/debian\nSuites: bookworm\nComponents: main\nSigned-By: /usr/share/keyrings/other.gpg",
        `Types: deb\nURIs: http://mirror.example/debian-security\nSuites: bookworm-security\nComponents: main\n\nTypes: deb deb-src\n# a snapshot\nURIs:\n http://mirror.example/debian/\nSuites: bookworm bookworm-updates\nComponents: main\nSigned-By: ${KEYRING}\n`,
      ],
      { uri: "http://mirror.example/debian/", keyring: KEYRING },
    ],
    [
      "a source that is switched off, and one of packages' sources only",
      [
        "Types: deb\nEnabled: no\nURIs: http://mirror.example/debian\nSuites: trixie\nComponents: main",
        "deb-src http://mirror.example/debian trixie main",
      ],
      undefined,
    ],
    ["another system's archive", ["deb http://archive.example/ubuntu noble main universe"], undefined],
  ])("finds the archive in %s", (_, files, mirror) => {
    expect(debianMirror(files)).toEqual(mirror);
  });
});
