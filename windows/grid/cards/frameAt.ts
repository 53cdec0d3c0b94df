/** Which of so many frames belongs to a place between the left edge of a picture, 0, and the right one, 1. */
export function frameAt(place: number, frameCount: number): number {
  return Math.max(0, Math.min(frameCount - 1, Math.floor(place * frameCount)));
}
