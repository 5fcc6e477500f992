interface AppLogoProps {
  /** In pixels. */
  size?: number;
}

/** The product's mark: one in the middle, in touch with everyone around. */
export function AppLogo({ size = 56 }: AppLogoProps) {
  return (
    <svg width={size} height={size} viewBox="-2 -4 104 98" aria-hidden>
      <path
        d="M50 7 90 33 75 82H25L10 33Z M50 50V7 M50 50 90 33 M50 50 75 82 M50 50 25 82 M50 50 10 33"
        fill="none"
        stroke="#7c3aed"
        strokeWidth="2"
      />
      <g fill="#7c3aed">
        <circle cx="50" cy="50" r="13" />
        <circle cx="50" cy="7" r="8.5" />
        <circle cx="90" cy="33" r="8.5" />
        <circle cx="10" cy="33" r="8.5" />
        <circle cx="75" cy="82" r="5.5" />
        <circle cx="25" cy="82" r="5.5" />
      </g>
    </svg>
  );
}
