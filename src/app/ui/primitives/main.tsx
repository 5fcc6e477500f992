/*
 * Starts a page that shows the primitives in both themes: it first adds a rewritten copy of the
 * app's styles, then renders each sheet twice.
 */
import "../../../text/setup.ts";
import { createRoot } from "react-dom/client";
import styles from "../../../index.css?inline";
import { ControlsSheet } from "./ControlsSheet.tsx";
import { OpenedOverlays } from "./OpenedOverlays.tsx";
import { OverlaysSheet } from "./OverlaysSheet.tsx";
import { SettingsSheet } from "./SettingsSheet.tsx";
import "./specimens.css";

// A class for each state that otherwise needs a pointer or a key, made from the app's own rules.
const states = document.createElement("style");
// ".a:hover" becomes ".a.is-hover". The optional group takes ":focus-visible" whole, so no
// "-visible" is left behind.
states.textContent = styles
  .replaceAll("@media (hover: hover)", "@media all")
  .replaceAll(":hover", ".is-hover")
  .replaceAll(/:focus(-visible)?/g, ".is-focus");
document.head.append(states);

/**
 * Keys become part of the section ids, such as "controls-light"; three sheets in two themes give
 * six sections.
 */
const SHEETS = { controls: ControlsSheet, overlays: OverlaysSheet, settings: SettingsSheet };

const root = document.getElementById("root");
if (!root) throw new Error("The page has no element to draw into");
createRoot(root).render(
  <main className="specimens">
    <h1>Primitives</h1>
    <OpenedOverlays />
    {Object.entries(SHEETS).map(([name, Sheet]) =>
      ["light", "dark"].map((theme) => (
        <section
          key={theme}
          id={`${name}-${theme}`}
          className={`specimen-sheet ${theme}`}
          aria-label={`${name}, ${theme}`}
        >
          <Sheet theme={theme} />
        </section>
      )),
    )}
  </main>,
);
