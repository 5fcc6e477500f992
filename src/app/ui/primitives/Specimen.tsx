import type { ReactNode } from "react";

interface SpecimenProps {
  caption: string;
  children: ReactNode;
}

/** One kind of primitive under its name. */
export function Specimen({ caption, children }: SpecimenProps) {
  return (
    <div className="specimen">
      <h2 className="caption">{caption}</h2>
      {children}
    </div>
  );
}
