/*
 * Puts the choice of theme into a single settings row. The store holds the mode, so a press
 * changes it for every part that reads the store, and the pressed button follows from there.
 */
import { type LucideIcon, Monitor, Moon, Sun, SunMoon } from "lucide-react";
import { SettingsRow } from "../../app/ui/settings/SettingsRow.tsx";
import { type ThemeMode, useThemeStore } from "../../app/ui/theme/themeStore.ts";
import { translate } from "../../text/translate.ts";

/**
 * The labels are translated once, at load. They are needed in both forms, as visible text or as
 * the name of an icon.
 */
const THEME_OPTIONS: { mode: ThemeMode; Icon: LucideIcon; label: string }[] = [
  { mode: "auto", Icon: Monitor, label: translate("settings.theme.auto") },
  { mode: "light", Icon: Sun, label: translate("settings.theme.light") },
  { mode: "dark", Icon: Moon, label: translate("settings.theme.dark") },
];

/** Three buttons for the theme; the compact form shows icons only. */
export function ThemeRow({ compact }: { compact: boolean }) {
  const chosen = useThemeStore((state) => state.mode);
  const setMode = useThemeStore((state) => state.setMode);
  const title = translate("settings.theme.label");
  // In the compact form the label moves into the tooltip. The aria-label is there in both forms,
  // as the icon is hidden from screen readers.
  const choices = (
    <span className="segments" role="radiogroup" aria-label={title}>
      {THEME_OPTIONS.map(({ mode, Icon, label }) => (
        <button
          key={mode}
          type="button"
          role="radio"
          aria-checked={mode === chosen}
          aria-label={label}
          title={compact ? label : undefined}
          onClick={() => setMode(mode)}
          data-testid={`theme-${mode}`}
        >
          {compact ? <Icon className="icon s16" aria-hidden /> : label}
        </button>
      ))}
    </span>
  );
  // The row itself gets no onClick: the three buttons take the presses.
  return <SettingsRow icon={SunMoon} label={title} trailing={choices} />;
}
