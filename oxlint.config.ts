/*
 * Sets up the linter and turns the order of the source folders into import rules. FLOORS lists the
 * folders from the ground up, rulesOfFloor makes overrides for each floor out of those above it,
 * and forbid gives them the form of the no-restricted-imports rule. Moving a floor in the list
 * therefore changes what its files may import.
 */
import { defineConfig, type OxlintOverride } from "oxlint";

/** From the lowest to the highest: each uses only those before it. */
const FEATURES = ["signin", "security", "media", "rooms", "agents", "notifications", "messages", "people", "chat"];

/**
 * Folders of one floor may import each other. The text of the last floor is never shown, as
 * nothing lies above it.
 */
const FLOORS = [
  { folders: ["app", "text", "service-worker"], takes: "The ground knows no noun of the app and no feature" },
  { folders: ["model"], takes: "The model knows no feature" },
  ...FEATURES.map((feature) => ({ folders: [feature], takes: `${feature}/ uses only the features below it` })),
  { folders: ["shell"], takes: "" },
];

/** Folders may lie so deep in one of these. */
const DEEPEST = 5;

/** An import that leads up, out of a folder that lies so deep, and in a `.ts` file also whatever draws. */
function rulesOfFloor({ folders, takes }: (typeof FLOORS)[number], place: number) {
  const above = FLOORS.slice(place + 1).flatMap((floor) => floor.folders);
  const logic = { regex: "\\.tsx$", message: "Logic never imports what draws: move the shared part into a .ts file." };
  return folders.flatMap((folder) =>
    Array.from({ length: DEEPEST + 1 }, (_, depth) => {
      // A file needs one "../" more than its depth to reach src/: for src/media/a/b.ts, at depth
      // 1, the pattern is two of them and then "rooms", "agents" or another folder above.
      const upwards = above.length > 0 && {
        regex: `^(\\.\\./){${depth + 1}}(${above.join("|")})/`,
        message: `${takes}: move the piece that both need down, best to the model, or have it handed in from above.`,
      };
      const files = `src/${folder}/${"*/".repeat(depth)}*`;
      // Both patterns for .ts files go into one entry, because a later override of the same rule
      // would replace the earlier one, not add to it.
      return [
        { files: [`${files}.tsx`], rules: forbid(upwards) },
        { files: [`${files}.ts`], rules: forbid(upwards, logic) },
      ];
    }).flat(),
  );
}

function forbid(...patterns: (false | { regex: string; message: string })[]): OxlintOverride["rules"] {
  return { "no-restricted-imports": ["error", { patterns: patterns.filter((pattern) => pattern !== false) }] };
}

export default defineConfig({
  plugins: ["typescript", "react", "import", "unicorn", "oxc"],
  categories: { correctness: "error", suspicious: "warn" },
  rules: {
    "import/no-cycle": "error",
    "typescript/no-explicit-any": "error",
    "typescript/consistent-type-imports": "error",
    "react/rules-of-hooks": "error",
    "react/react-in-jsx-scope": "off",
    "import/no-unassigned-import": "off",
    "import/no-named-as-default-member": "off",
    "no-shadow": "off",
    "no-underscore-dangle": "off",
  },
  overrides: [
    ...FLOORS.flatMap(rulesOfFloor),
    {
      files: ["src/service-worker/*.ts", "src/shell/boot/serviceWorker.ts"],
      rules: { "unicorn/require-post-message-target-origin": "off" },
    },
  ],
  ignorePatterns: ["dist", "node_modules"],
});
