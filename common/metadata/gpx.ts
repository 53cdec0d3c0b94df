type GpxMatchMethod = 'nearest' | 'interpolated';

/** A file's position, taken from a GPX track. */
export interface GpxAssignment {
  filePath: string;
  /** The GPX file. */
  sourcePath: string;
  latitude: number;
  longitude: number;
  /** ISO 8601 in UTC. */
  gpsTime: string | null;
  captureTime: string;
  /** Distance in time to the nearest point of the track. */
  deltaMs: number;
  method: GpxMatchMethod;
  updatedAt: number;
}

export interface GpxImportRequest {
  gpxPath: string;
  toleranceSeconds: number;
  timeOffsetSeconds: number;
  targets: GpxImportTarget[];
}

export interface GpxImportTarget {
  filePath: string;
  fileName: string;
  creationTime: string | null;
  latitude: number | null;
  longitude: number | null;
}

export interface GpxImportPreview {
  gpxPath: string;
  trackPointCount: number;
  summary: {
    total: number;
    matched: number;
    skippedExistingGps: number;
    missingCaptureTime: number;
    unmatched: number;
  };
  /** One for each target, in their order. */
  rows: GpxImportRow[];
}

/** The position is null unless the file was matched. */
export interface GpxImportRow {
  filePath: string;
  fileName: string;
  captureTime: string | null;
  status: 'matched' | 'skipped-existing-gps' | 'missing-capture-time' | 'unmatched';
  latitude: number | null;
  longitude: number | null;
  gpsTime: string | null;
  deltaMs: number | null;
  method: GpxMatchMethod | null;
  reason: string | null;
}
