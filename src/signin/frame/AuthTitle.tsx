/**
 * Heads a sign-in page; without a subtitle, no empty paragraph is left.
 */
export function AuthTitle({ title, subtitle }: { title: string; subtitle?: string }) {
  return (
    <header className="entry-title">
      <h2>{title}</h2>
      {subtitle && <p>{subtitle}</p>}
    </header>
  );
}
