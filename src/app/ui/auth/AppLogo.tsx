interface AppLogoProps {
  /** In pixels. */
  size?: number;
}

/** The product's mark: one in the middle, in touch with everyone around. */
export function AppLogo({ size = 56 }: AppLogoProps) {
  return (
    <svg width={size} height={size} viewBox="-2 -4 104 98" aria-hidden>
      <MarkDrawing lines="#7c3aed" lineWidth={2} dots="#7c3aed" radii={[13, 8.5, 5.5]} />
    </svg>
  );
}

interface MarkDrawingProps {
  lines: string;
  lineWidth: number;
  dots: string;
  /** Of the one in the middle, of the three nearest, and of the two behind them. */
  radii: [middle: number, near: number, far: number];
}

export function MarkDrawing({ lines, lineWidth, dots, radii: [middle, near, far] }: MarkDrawingProps) {
  return (
    <>
      <path
        d="M50 7 90 33 75 82H25L10 33Z M50 50V7 M50 50 90 33 M50 50 75 82 M50 50 25 82 M50 50 10 33"
        fill="none"
        stroke={lines}
        strokeWidth={lineWidth}
      />
      <g fill={dots}>
        <circle cx="50" cy="50" r={middle} />
        <circle cx="50" cy="7" r={near} />
        <circle cx="90" cy="33" r={near} />
        <circle cx="10" cy="33" r={near} />
        <circle cx="75" cy="82" r={far} />
        <circle cx="25" cy="82" r={far} />
      </g>
    </>
  );
}
