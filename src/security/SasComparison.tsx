import { signName } from "../text/signNames.ts";
import type { SasDisplay } from "./approval/deviceApproval.ts";

/** What the user compares on two devices: small pictures with their names, or three numbers. */
export function SasComparison({ sas: { emojis, decimals } }: { sas: SasDisplay }) {
  if (!emojis?.length) {
    return (
      <p className="flex justify-center gap-5 py-3 type-title">
        {decimals?.map((number) => (
          <span key={number} className="font-code">
            {number}
          </span>
        ))}
      </p>
    );
  }
  return (
    <ul className="grid grid-cols-4 gap-2">
      {emojis.map(([emoji, name], place) => (
        // The same picture may come twice.
        <li key={`${place} ${name}`} className="flex flex-col items-center rounded-control bg-well py-2">
          <span className="type-display" aria-hidden="true">
            {emoji}
          </span>
          {/* Compared like the picture, so never cut: on a small phone a long one reaches over its tile. */}
          <span className="text-center type-note text-dimmed">{signName(name)}</span>
        </li>
      ))}
    </ul>
  );
}
