interface RoleFaceProps {
  /** Of the lead, the one who builds, the one who tests. */
  face: 0 | 1 | 2;
}

const HAIR = [
  "M11.5 19c-1-8 3.5-11.5 8.5-11.5S29.5 11 28.5 19c-1-4-3-5.5-5-6-3 1.5-7 1.5-9 .5-1.5 1-2.5 2.5-3 5.5z",
  "M12 17.5C11 10.5 15 7 20.5 7c5 0 8.5 3 7.5 10.5-1-2.5-2-4-3.5-4.5-3.5.5-7-.5-9-1.5-1.5 1.5-3 3-3.5 6z",
  "M10.5 27C9 14 12.5 7.5 20 7.5S31 14 29.5 27h-3.5l1-9c-3-.5-6-2-7.5-4-1.5 2.5-4 4-6.5 4.5l1 8.5z",
];

/** Nobody's picture: it stands for a role that is still free. */
export function RoleFace({ face }: RoleFaceProps) {
  return (
    <svg className="avatar role-face" data-face={face} viewBox="0 0 40 40" aria-hidden>
      <path className="back" d="M0 0h40v40H0z" />
      <path className="shoulders" d="M6 42c0-8.5 6-12 14-12s14 3.5 14 12z" />
      <path className="skin" d="M17 25h6v6c-1 2-5 2-6 0z" />
      <circle className="skin" cx="20" cy="19" r="7.5" />
      <path className="hair" d={HAIR[face]} />
      {face === 1 && (
        <path
          className="glasses"
          d="M13.5 19.5a2.7 2.7 0 1 0 5.4 0 2.7 2.7 0 1 0-5.4 0zm7.6 0a2.7 2.7 0 1 0 5.4 0 2.7 2.7 0 1 0-5.4 0zm-2.2-.4h2.2"
        />
      )}
    </svg>
  );
}
