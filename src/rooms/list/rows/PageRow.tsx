import type { ReactNode } from "react";
import { useLocation, useNavigate } from "react-router";

interface PageRowProps {
  path: string;
  mark: ReactNode;
  title: string;
  /** What waits on the page: it makes the row stand out. */
  count?: number;
  children: ReactNode;
  testId: string;
}

/** A row above the chats that opens a page of its own. */
export function PageRow({ path, mark, title, count, children, testId }: PageRowProps) {
  const isOpen = useLocation().pathname === path;
  const navigate = useNavigate();
  return (
    <button
      type="button"
      className={count ? "chat-row unread" : "chat-row"}
      aria-current={isOpen ? "page" : undefined}
      onClick={() => void navigate(path)}
      data-testid={`${testId}-row`}
    >
      {mark}
      <span className="lines">
        <span className="first">
          <span className="name cut">{title}</span>
        </span>
        <span className="second">
          <span className="cut">{children}</span>
          {count && (
            <span className="count" data-testid={`${testId}-count`}>
              {count}
            </span>
          )}
        </span>
      </span>
    </button>
  );
}
