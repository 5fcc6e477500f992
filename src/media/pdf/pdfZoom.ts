export const CSS_PX_PER_PDF_POINT = 96 / 72;

const PDF_MIN_ZOOM = 0.25;
const PDF_MAX_ZOOM = 4;
const PDF_ZOOM_STEPS = [PDF_MIN_ZOOM, 0.5, 0.67, 0.75, 0.9, 1, 1.1, 1.25, 1.5, 1.75, 2, 2.5, 3, PDF_MAX_ZOOM];
const STEP_TOLERANCE = 0.005;
const PDF_FIT_MAX_WIDTH_PX = 900;
const PDF_MAX_PIXEL_RATIO = 2;
const PDF_MAX_CANVAS_PIXELS = 16_000_000;

export const clampPdfZoom = (zoom: number): number => Math.min(PDF_MAX_ZOOM, Math.max(PDF_MIN_ZOOM, zoom));

/** The zoom at which the widest page fills the width; 0 while one of the two isn't known. */
export function fitZoom(widthPx: number, widestPoints: number): number {
  if (widthPx <= 0 || widestPoints <= 0) return 0;
  return Math.min(widthPx, PDF_FIT_MAX_WIDTH_PX) / (widestPoints * CSS_PX_PER_PDF_POINT);
}

/** Where the two buttons lead; nowhere at the end of the range. */
export function stepsAround(zoom: number): { smaller?: number; larger?: number } {
  const shown = Math.round(zoom * 100) / 100;
  return {
    smaller: PDF_ZOOM_STEPS.findLast((step) => step < shown - STEP_TOLERANCE),
    larger: PDF_ZOOM_STEPS.find((step) => step > shown + STEP_TOLERANCE),
  };
}

/** Canvas pixels for each CSS pixel of a page so large. */
export function pixelRatioFor(width: number, height: number, deviceRatio: number): number {
  return Math.min(deviceRatio || 1, PDF_MAX_PIXEL_RATIO, Math.sqrt(PDF_MAX_CANVAS_PIXELS / (width * height)));
}
