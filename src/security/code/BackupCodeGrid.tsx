/** The backup code in its groups, for reading and copying by hand. */
export function BackupCodeGrid({ code }: { code: string }) {
  return (
    <div
      className="grid grid-cols-3 gap-2 rounded-card border border-border bg-pane p-4 text-center font-code"
      data-testid="backup-code-grid"
    >
      {code.split(/\s+/).map((group, place) => (
        <span key={`${place}${group}`}>{group}</span>
      ))}
    </div>
  );
}
