declare global {
  interface Node {
    __translationGuard?: boolean;
  }
}

/**
 * Page translators move and replace text nodes. React then removes, or inserts before, nodes that are no longer
 * where it put them, which would throw and take the whole page down.
 */
export function installTranslationGuard(): void {
  if (typeof Node === "undefined" || Node.prototype.__translationGuard) return;
  Node.prototype.__translationGuard = true;

  const remove = Node.prototype.removeChild;
  Node.prototype.removeChild = function removeChild<Child extends Node>(child: Child): Child {
    if (child.parentNode === this) remove.call(this, child);
    return child;
  };

  const insert = Node.prototype.insertBefore;
  Node.prototype.insertBefore = function insertBefore<Child extends Node>(child: Child, before: Node | null): Child {
    insert.call(this, child, before?.parentNode === this ? before : null);
    return child;
  };
}
