let seekCount = 0;

/**
 * Chromium can get stuck when a video is sent back to where it is already going, and decodes no frame for the place where it
 * stands. So no two times are the same, though they differ by two microseconds only: it cuts off what is less than one.
 */
export function seekVideo(video: HTMLVideoElement, seconds: number): void {
  video.currentTime = seconds + (1 + (seekCount++ % 50)) / 500_000;
}
