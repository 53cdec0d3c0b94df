import type { stillExport as english } from '../en/stillExport.ts';
import type { Translation } from '../messageTypes.ts';

export const stillExport: Translation<typeof english> = {
  'export.title': '사진 {{count}}장 내보내기',
  'export.destination': '저장 위치',
  'export.folder': '폴더',
  'export.photosApp': '사진 앱',
  'export.photosHint':
    '사진 앱의 보관함에 바로 추가됩니다. iCloud 사진이 켜져 있으면 다른 기기에도 동기화됩니다.',
  'export.outputFolder': '저장할 폴더',
  'export.notSet': '설정되지 않음',
  'export.choose': '선택…',
  'export.resolution': '해상도',
  'export.full': '전체',
  'export.custom': '사용자 지정',
  'export.longEdge': 'px(긴 변)',
  'export.resolutionHint': '내보내는 사진마다 적용됩니다.',
  'export.format': '형식',
  'export.heifAllSupported': '선택한 사진을 모두 10비트 HEIF로 내보낼 수 있습니다.',
  'export.heifUnavailableReason': '10비트 HEIF를 사용할 수 없습니다: {{reason}}',
  'export.heifUnavailable': '이 환경에서는 10비트 HEIF로 내보낼 수 없습니다.',
  'export.windowsHlgUnsupported': 'Windows에서는 HLG 사진을 10비트 HEIF로 내보낼 수 없습니다.',
  'export.quality': '화질',
  'export.qualityHigh': '고화질',
  'export.qualityStandard': '표준',
  'export.qualityCompressed': '고압축',
  'export.underMb': 'MB 이하',
  'export.targetSizeHint':
    '1 MB 이상으로 지정해 주세요. 이 크기를 넘지 않도록 화질을 자동으로 조정합니다. 최저 화질로도 넘으면 내보낼 수 없습니다.',
  'export.sameFilename': '원본과 같은 파일 이름 사용',
  'export.fromEmbeddedJpeg':
    '사진 {{count}}장을 내장 JPEG에서 내보냈습니다\n이 RAW 파일을 현상할 수 있는 엔진이 설치되어 있지 않습니다. 대신 카메라가 넣어 둔 원본 크기 JPEG에 편집을 적용해 내보냈습니다.',
  'export.confirm.closing':
    '내보내기 {{count}}건이 끝나지 않았습니다\n지금 닫으면 이 파일들은 내보내지 않습니다.',
  'export.queuing': '대기열에 추가 중…',
  'export.action': '사진 {{count}}장 내보내기',
};
