import type { Language } from '../../../common/settings/language.ts';

const PARAGRAPHS: Readonly<Record<Language, readonly string[]>> = {
  ja: [
    'Nikonカメラ/レンズが記録したフォーカス距離の目安です。実測の被写体距離ではなく、レンズ位置などから算出・丸められた値のため、特に遠距離では大きく丸められることがあります。極端に大きい距離値は信頼できない記録値として表示しません。',
    'Nikon Z レンズでは LensPositionAbsolute という内部フォーカス位置も記録されることがあります。同じレンズ構成では小さいほど遠距離側、大きいほど近距離側の傾向がありますが、メートルには直接変換できません。',
  ],
  en: [
    'An approximate focus distance recorded by Nikon camera/lens metadata. It is not a measured subject distance; it is derived from lens position and may be heavily rounded, especially at longer distances. Extremely large distance values are treated as unreliable and hidden.',
    'Nikon Z lenses may also record LensPositionAbsolute, an internal focus-position value. Within the same lens setup, smaller values generally indicate farther focus and larger values indicate closer focus, but it cannot be directly converted to meters.',
  ],
  'zh-Hans': [
    '这是尼康相机/镜头元数据记录的近似对焦距离，并非实测的拍摄对象距离。该值根据镜头位置等信息计算并经过取整，尤其在远距离时可能有较大的舍入误差。极大的距离值会被视为不可靠记录而不显示。',
    '尼康 Z 镜头有时还会记录 LensPositionAbsolute 这一内部对焦位置值。在相同镜头配置下，数值越小通常表示对焦越远，数值越大通常表示越近，但无法直接换算为米。',
  ],
  'zh-Hant': [
    '這是 Nikon 相機／鏡頭中繼資料記錄的近似對焦距離，並非實際測量的拍攝主體距離。此值依鏡頭位置等資訊計算並經過四捨五入，尤其在遠距離時可能有較大的捨入誤差。極大的距離值會視為不可靠記錄而不顯示。',
    'Nikon Z 鏡頭有時也會記錄 LensPositionAbsolute 這項內部對焦位置值。在相同鏡頭配置下，數值越小通常表示對焦越遠，越大則表示越近，但無法直接換算成公尺。',
  ],
  ko: [
    'Nikon 카메라/렌즈 메타데이터에 기록된 대략적인 초점 거리입니다. 실제로 측정한 피사체 거리가 아니며 렌즈 위치 등을 바탕으로 계산하고 반올림한 값이므로, 특히 원거리에서는 크게 반올림될 수 있습니다. 지나치게 큰 거리 값은 신뢰할 수 없는 기록으로 간주해 표시하지 않습니다.',
    'Nikon Z 렌즈에는 LensPositionAbsolute라는 내부 초점 위치 값이 기록될 수도 있습니다. 같은 렌즈 구성에서는 값이 작을수록 원거리, 클수록 근거리 초점을 나타내는 경향이 있지만 미터로 직접 변환할 수는 없습니다.',
  ],
};

/** What to know about the focus distances that Nikons record. */
export function getFocusDistanceHelpText(language: Language): string {
  return PARAGRAPHS[language].join('\n');
}
