/** Says above the messages what just went wrong. */
export function ErrorLine({ text }: { text: string }) {
  if (!text) return null;
  return (
    <p className="chat-error" role="alert">
      {text}
    </p>
  );
}
