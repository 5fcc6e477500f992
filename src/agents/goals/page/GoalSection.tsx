import type { ReactNode } from "react";

interface GoalSectionProps {
  title: string;
  /** Beside the title. */
  note?: ReactNode;
  /** At the end of the head. */
  action?: ReactNode;
  children: ReactNode;
}

/** One of the parts that a goal's page is made of. */
export function GoalSection({ title, note, action, children }: GoalSectionProps) {
  return (
    <section className="goal-section">
      <header>
        <h3>{title}</h3>
        {note && <span className="cut">{note}</span>}
        {action}
      </header>
      {children}
    </section>
  );
}
