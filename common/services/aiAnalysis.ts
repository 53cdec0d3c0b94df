/** What the local AI helper saw in a file's thumbnail and frames. */
export interface ClipAnalysis {
  filePath: string;
  /** The most faces in one picture. */
  faces_count: number;
  has_child: boolean;
  has_adult: boolean;
  has_pet: boolean;
  pet_type: string | null;
  /** Vision tags. */
  scene_types: string[];
  face_quality_max: number | null;
  head_body_ratios: number[];
  /** ISO 8601. */
  analyzed_at: string;
  frame_count: number;
}

export interface SavedFilter {
  id: string;
  name: string;
  conditions: string;
  created_at: number;
  updated_at: number;
  source: string;
  auto_update: 0 | 1;
  clip_count: number;
}

export interface SavedSelection {
  id: string;
  name: string;
  file_paths: string;
  created_at: number;
  source: string;
}

export interface VisionTags {
  tags: { tag: string; count: number }[];
  /** Japanese text by tag. */
  translations: Record<string, string>;
}
