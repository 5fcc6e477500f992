import { AuthAlert } from "../../app/ui/auth/AuthAlert.tsx";
import { useSetupStore } from "./setupStore.ts";

export function SetupError() {
  const errorText = useSetupStore((state) => state.errorText);
  return errorText && <AuthAlert testId="secure-session-error">{errorText}</AuthAlert>;
}
