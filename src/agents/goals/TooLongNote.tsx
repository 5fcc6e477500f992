/** Says how far a text is over its limit; nothing while it isn't. */
export function TooLongNote({ length, max }: { length: number; max: number }) {
  if (length <= max) return null;
  return (
    <p className="text-end type-note text-danger" role="status">
      {length.toLocaleString("en")} / {max.toLocaleString("en")}
    </p>
  );
}
