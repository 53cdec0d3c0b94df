/** A record's "1/250" or "30s" as lists show it, all with the same unit: "1/250 s", "30 s". */
export const formatExposureTime = (exposureTime: string) =>
  `${exposureTime.trim().replace(/\s*(s|sec|秒)$/i, '')} s`;
