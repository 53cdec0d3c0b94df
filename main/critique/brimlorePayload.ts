/*
 * Renames the fields of a stored critique for the server's JSON and adds the preview as base64.
 * Values are passed on as they were stored, without a check of their type; only null and undefined
 * are replaced.
 */
import { asObject, parseRecordJson, type UnknownRecord } from '../../common/base/json.ts';
import type { PhotoReview } from '../../common/services/photoReview.ts';

/** A critique as the Brimlore server takes it. What a damaged record lacks gets its default. */
export function brimlorePayloadOf(review: PhotoReview, preview: Buffer) {
  // If the JSON can't be read, both parts below are built from an empty record, and the critique
  // is still sent.
  const stored = parseRecordJson(review.reviewJson);
  return {
    image_hash: review.imageHash,
    kivo_file_path: review.filePath,
    created_at: new Date(review.createdAt).toISOString(),
    thumbnail_base64: preview.toString('base64'),
    exif: exifOf(asObject(stored?.exif) ?? {}),
    technical_facts: factsOf(asObject(stored?.technicalFacts) ?? {}),
  };
}

function exifOf(exif: UnknownRecord) {
  // Compared with null rather than tested for truth, so that a latitude of 0, on the equator,
  // still counts as a position.
  const { gpsLat: latitude = null, gpsLon: longitude = null } = exif;
  return {
    camera_model: exif.camera ?? null,
    lens: exif.lens ?? null,
    focal_length: exif.focalLength ?? null,
    focal_length_35mm: exif.focalLength35mm ?? null,
    aperture: exif.aperture ?? null,
    shutter_speed: exif.shutterSpeed ?? null,
    iso: exif.iso ?? null,
    capture_time: exif.dateTimeOriginal ?? null,
    has_gps: latitude !== null && longitude !== null,
    latitude,
    longitude,
  };
}

/**
 * `??` keeps a measured 0: a level horizon stays 0, while an unmeasured one is null. Counts,
 * ratios and lists fall back to 0 or empty instead.
 */
const factsOf = (facts: UnknownRecord) => ({
  aesthetic_score: facts.aestheticScore ?? null,
  face_count: facts.faceCount ?? 0,
  face_capture_quality: facts.faceCaptureQuality ?? null,
  horizon_tilt_degrees: facts.horizonTiltDegrees ?? null,
  saliency_peaks: facts.saliencyPeaks ?? [],
  blown_highlight_ratio: facts.blownHighlightRatio ?? 0,
  crushed_shadow_ratio: facts.crushedShadowRatio ?? 0,
  dominant_colors: facts.dominantColors ?? [],
  scene_tags: facts.sceneTags ?? [],
  animals_detected: facts.animalTags ?? [],
});
