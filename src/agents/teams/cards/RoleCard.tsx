import type { ReactNode } from "react";
import { classNames } from "../../../app/ui/classNames.ts";
import { isBuiltInRole, roleDescription, roleLabel } from "../../../model/teams/teamRoles.ts";

interface RoleCardProps {
  role: string;
  /** Who holds the role; without it the card only frames its children. */
  title?: string;
  children?: ReactNode;
}

export function RoleCard({ role, title, children }: RoleCardProps) {
  return (
    <div className="grid grid-cols-[minmax(0,1fr)] gap-3 rounded-card border border-border bg-elevated p-4 [--under:var(--elevated)]">
      {title !== undefined && (
        <>
          <div className="flex items-center gap-2">
            <RolePill role={role} />
            <b className="cut type-name">{title}</b>
          </div>
          <p className="type-label font-normal text-dimmed">{roleDescription(role)}</p>
        </>
      )}
      {children}
    </div>
  );
}

export function RolePill({ role }: { role: string }) {
  return <span className={classNames("role-pill", roleTone(role))}>{roleLabel(role)}</span>;
}

/** Each built-in role has a colour of its own; all others share one. */
export const roleTone = (role: string): string => (isBuiltInRole(role) ? role : "own-role");
