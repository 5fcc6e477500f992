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
  cancel: "Cancel",
  report: "Report",
};
