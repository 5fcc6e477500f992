/**
 * Holds the English texts for reporting a chat or a person. The number of messages sent along is
 * written out in the text, so it must change together with what is sent.
 */
export const safety = {
  failed: "We couldn't send your report. Try again.",
  reason: "Reason",
  reasons: {
    spam: "Spam or scam",
    harassment: "Harassment or hate",
    sexual: "Sexual content",
    violence: "Violence or self-harm",
    other: "Something else",
  },
  sentAlong: {
    chat: "The last 10 messages of this chat go with your report, everybody's. Whoever runs the server can read them.",
    person: "This person's last messages go with your report, up to 10. Whoever runs the server can read them.",
  },
  cancel: "Cancel",
  report: "Report",
};
