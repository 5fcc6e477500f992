import { useSheetOpenMark } from "../../app/ui/overlay/openSheets.ts";
import { AllowComputerQuestion } from "./AllowComputerQuestion.tsx";
import { useComputerSigninRequest } from "./useComputerSigninRequest.ts";

/** Asks to let one of the user's agents sign in on a computer. Shows itself when there is something to ask. */
export function AllowComputerSheet() {
  const { request, hold, dismiss } = useComputerSigninRequest();
  useSheetOpenMark("allow-computer", Boolean(request));
  if (!request) return null;
  const { id } = request;
  return <AllowComputerQuestion key={id} request={request} onAnswer={() => hold(id)} onClose={() => dismiss(id)} />;
}
