import { useEffect, useEffectEvent, useState } from "react";
import { loadOptional } from "./loadOptional.ts";
import { loadWanted } from "./loadWanted.ts";

interface LazyModule<Module> {
  /** Nothing while it loads, or after a failure. */
  loaded?: Module;
  failed: boolean;
  retry(): void;
}

/** Gives a hook for views that load on first use. Once loaded, they are there at the first render. */
export function lazyModule<Module>(load: () => Promise<Module>) {
  let known: Module | undefined;
  const loadOnce = async (by: typeof loadWanted) => (known ??= await by(load));
  // A failure shows when the view is wanted.
  const preload = () => void loadOnce(loadOptional).catch(() => undefined);
  return Object.assign(useLazyModule, { preload });

  function useLazyModule(onFailure?: () => void): LazyModule<Module> {
    const [state, setState] = useState({ loaded: known, failed: false });
    const due = !state.loaded && !state.failed;
    const tellOfFailure = useEffectEvent(() => onFailure?.());
    const retry = () => setState({ loaded: known, failed: false });
    useEffect(() => {
      if (!state.failed) return undefined;
      tellOfFailure();
      addEventListener("online", retry);
      return () => removeEventListener("online", retry);
    }, [state.failed]);
    useEffect(() => {
      if (!due) return;
      loadOnce(loadWanted).then(
        (loaded) => setState({ loaded, failed: false }),
        () => setState({ loaded: undefined, failed: true }),
      );
    }, [due]);
    return { ...state, retry };
  }
}
