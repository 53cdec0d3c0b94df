/*
 * Carries the Korean text for the photo editor's engine side: engine names and descriptions,
 * switching prompts, failure notices, and the panels for Apple RAW, Nikon SDK, LibRaw, camera
 * match, picture control and lens correction. Keys are grouped by role, so 'edit.engine.'
 * describes the choice, 'edit.alert.' and 'edit.problem.' report what went wrong, and the panel
 * groups label individual controls. The short 'edit.option.' strengths carry no panel name in
 * their keys. The type of the English table sets which keys belong here, and nothing in this
 * module runs beyond building the object.
 */
import type { editorEngines as english } from '../en/editorEngines.ts';
import type { Translation } from '../messageTypes.ts';

/**
 * Messages that look alike describe different outcomes. 'edit.problem.tooLarge' says the image
 * cannot be shown at all, while 'edit.problem.decodeTooLarge' says editing continues on the
 * embedded JPEG. A high-efficiency NEF gets the 'heUnsupported' alert when the editor moved from
 * LibRaw to the Nikon SDK, but the 'highEfficiency' problem when that SDK is not installed.
 * 'redecodeHlg' leaves out ADL, which 'redecode' lists, because the HLG help says ADL is
 * unavailable in that mode. Engine slots are followed by a fixed noun, as in "{{nextLabel}} 모드로",
 * so the particle stays right for any name.
 */
export const editorEngines: Translation<typeof english> = {
  'edit.engine.nikon.badge': 'Nikon 색상 · HE RAW',
  'edit.engine.nikon.description':
    '픽처 컨트롤, 액티브 D-라이팅, 고효율 RAW를 우선적으로 지원합니다. Nikon 색상과 카메라 설정을 그대로 살리는 기본 현상 방식입니다.',
  'edit.engine.dng.badge': 'DNG · 16비트',
  'edit.engine.dng.description': 'DNG 파일을 Adobe DNG SDK(설치되지 않은 경우 LibRaw)로 16비트 현상합니다.',
  'edit.engine.libraw.badge': '범용 · 고급',
  'edit.engine.libraw.description':
    '범용 LibRaw로 현상합니다. 다른 카메라의 RAW를 현상하거나 디모자이크, FBDD, 하이라이트 복구를 세밀하게 조정할 때 적합합니다.',
  'edit.engine.appleRaw.badge': 'RAW9 · Apple NR',
  'edit.engine.appleRaw.description':
    'macOS 기본 RAW 현상과 Apple 노이즈 감소를 사용합니다. Nikon 색상과 픽처 컨트롤의 재현도는 Nikon SDK보다 떨어집니다.',
  'edit.engine.heif.badge': '10-bit HEIF',
  'edit.engine.heif.description': 'HEIF/HIF를 직접 디코딩해 10비트 사진 그대로 편집합니다.',
  'edit.engine.jpg.badge': '가벼운 미리보기',
  'edit.engine.jpg.description':
    '내장 미리보기나 JPEG를 사용하는 가벼운 방식입니다. RAW 현상 없이 빠르게 확인하고 내보낼 때 적합합니다.',
  'edit.engine.current': '현재: {{engine}}',
  'edit.engine.resetWarning': '현재 편집 내용이 재설정됩니다. 전환할 엔진을 선택해 주세요.',
  'edit.engine.chooseTitle': '더블 클릭하여 엔진 선택',
  'edit.engine.switchTitle': '더블 클릭하여 {{targetLabel}} 모드로 전환',
  'edit.engine.nikonEdit': 'Nikon SDK 편집',
  'edit.engine.appleRawEdit': 'Apple RAW 편집',
  'edit.engine.librawEdit': 'LibRaw 편집',
  'edit.engine.jpgEdit': 'JPG 편집',
  'edit.engine.confirmSwitch': '현재 편집 내용이 사라집니다. {{nextLabel}} 모드로 전환하시겠습니까?',
  'edit.engine.switchAria': '편집 엔진 전환',
  'edit.engine.notInstalled': '설치되지 않음',
  'edit.engine.title': 'RAW 엔진',

  'edit.alert.appleRawFallback':
    '이 {{rawKind}} 파일은 Apple RAW 엔진으로 현상할 수 없어 {{fallbackLabel}} 엔진으로 자동 전환했습니다.',
  'edit.alert.heUnsupported':
    '이 NEF 파일은 고효율(HE/HE*) 압축을 사용해 LibRaw로 디코딩할 수 없습니다. Nikon SDK 엔진으로 자동 전환했습니다.',
  'edit.alert.dngDecodeFailed': '이 DNG 파일은 디코딩할 수 없어 RAW 편집을 사용할 수 없습니다.',
  'edit.alert.saveFailed':
    '{{name}}의 편집을 저장하지 못했습니다\n편집 내용은 이 창을 닫을 때까지 유지됩니다. 라이브러리가 있는 디스크를 확인한 뒤 이 사진을 편집기에서 다시 열어 저장하세요.\n{{reason}}',
  'edit.confirm.closeUnsaved':
    '{{names}}의 편집을 저장하지 못했습니다\n지금 이 창을 닫으면 편집 내용이 사라집니다. 라이브러리가 있는 디스크가 연결되어 있고 여유 공간이 있는지 확인한 뒤 다시 시도하세요.',
  'edit.closeUnsaved': '저장하지 않고 닫기',

  'edit.problem.noGpu': '그래픽 가속을 사용할 수 없어 이미지를 표시할 수 없습니다.',
  'edit.problem.gpuLost': 'GPU가 재설정되었습니다. 이미지가 곧 다시 표시되며 편집 내용은 유지됩니다.',
  'edit.problem.weakGpu': '이 GPU에서는 RAW 현상을 표시할 수 없습니다. 내장 JPEG로 편집하고 있습니다.',
  'edit.problem.unreadableEdit': '저장된 편집을 읽지 못했습니다. 여기서 변경하기 전까지는 그대로 유지됩니다.',
  'edit.problem.tooLarge': '이 이미지는 너무 커서 이 GPU로 표시할 수 없습니다. 편집 내용은 유지됩니다.',
  'edit.problem.noPicture': '이미지를 불러오지 못했습니다. 파일에 접근할 수 있는지 확인하세요.',
  'edit.problem.highEfficiency':
    '고효율 NEF에는 Nikon SDK가 필요하지만 설치되어 있지 않습니다. 내장 JPEG로 편집하고 있습니다.',
  'edit.problem.decodeFailed': '이 파일을 현상하지 못했습니다. 내장 JPEG로 편집하고 있습니다.',
  'edit.problem.decodeTooLarge':
    '이 RAW 파일은 너무 커서 이 GPU로 표시할 수 없습니다. 내장 JPEG로 편집하고 있습니다.',

  'edit.appleRaw.sharpness': '선명도',
  'edit.appleRaw.microContrast': '미세 대비',
  'edit.appleRaw.detail': '세부 묘사',
  'edit.appleRaw.moire': '무아레 감소',
  'edit.appleRaw.localTone': '로컬 톤',
  'edit.appleRaw.toneCurve': 'RAW 부스트',
  'edit.appleRaw.shadowBoost': '섀도 부스트',
  'edit.appleRaw.unavailable': '사용 불가',
  'edit.appleRaw.gamutMapping': '색 영역 매핑',
  'edit.appleRaw.lensCorrection': '렌즈 보정',
  'edit.appleRaw.unsupportedMac': '(이 macOS에서 미지원)',
  'edit.appleRaw.toggle': 'Apple RAW 설정 열기/닫기',
  'edit.appleRaw.loading': 'Apple RAW 불러오는 중…',
  'edit.appleRaw.reset': 'Apple RAW 재설정',

  'edit.nikonSdk.hlgHelp':
    'RAW HLG + Nikon SDK 모드입니다. HDR을 지원하는 항목만 표시됩니다. SDK NR은 사용할 수 있지만 ADL, 안개 제거, 휘도 NR, Lensfun은 사용할 수 없습니다.',
  'edit.nikonSdk.applyLevel': '픽처 컨트롤 적용 레벨',
  'edit.nikonSdk.redecodeHlg':
    '픽처 컨트롤 / SDK NR / 픽처 컨트롤 적용 레벨을 변경하면 SDK로 다시 디코딩합니다(5~6초)',
  'edit.nikonSdk.redecode':
    '픽처 컨트롤 / ADL / SDK NR / 픽처 컨트롤 적용 레벨을 변경하면 SDK로 다시 디코딩합니다(5~6초)',
  'edit.nikonSdk.toggle': 'Nikon SDK 설정 열기/닫기',
  'edit.nikonSdk.lastExact': '최근 불러오기',
  'edit.nikonSdk.resetTitle': '픽처 컨트롤, ADL, SDK NR, 픽처 컨트롤 적용 레벨을 기본값으로 재설정',
  'edit.nikonSdk.reset': 'SDK 재설정',
  'edit.nikonSdk.loadingRaw16': 'RAW16 불러오는 중…',
  'edit.nikonSdk.developing': 'Nikon SDK로 현상 중…',

  'edit.libraw.loadingHelp':
    'RAW16을 불러와 적용하고 있습니다. 그동안에도 LibRaw 설정을 바꿀 수 있으며, 마지막 설정으로 디코딩합니다.',
  'edit.libraw.help':
    '디모자이크, FBDD 노이즈 감소, 하이라이트 복구를 사진마다 선택할 수 있습니다. 변경할 때마다 다시 디코딩합니다(약 3~7초).',
  'edit.libraw.bayerDemosaic': '베이어 디모자이크',
  'edit.libraw.adaptiveRecommended': '적응형(권장)',
  'edit.libraw.antiAliasedHighQuality': '안티앨리어싱 AHD(고화질)',
  'edit.libraw.highDetailSlowest': '고정밀(가장 느림)',
  'edit.libraw.xtransPassCount': 'X-Trans Markesteijn 패스 수',
  'edit.libraw.highQualityRecommended': '고화질(권장)',
  'edit.libraw.faster': '약 1.7배 빠름',
  'edit.libraw.fbdd': 'FBDD 노이즈 감소',
  'edit.libraw.highlightRecovery': '하이라이트 복구',
  'edit.libraw.toggle': 'LibRaw 디코딩 설정 열기/닫기',
  'edit.libraw.loading': 'RAW16 불러오는 중…',

  'edit.cameraMatch.followSettings': '설정에 따름',
  'edit.cameraMatch.on': '켬 — 카메라 색상과 톤 적용',
  'edit.cameraMatch.off': '끔 — RAW 엔진 고유의 색상',
  'edit.cameraMatch.help':
    '내장 JPEG에서 추정한 카메라의 색상과 톤을 적용합니다. RAW의 톤과 세부 묘사는 유지됩니다. 0%는 RAW 엔진 고유의 결과, 100%는 추정한 그대로의 결과입니다.',

  'edit.pictureControl.sampleNote': '견본 이미지입니다. 실제 결과는 사진마다 다릅니다.',
  'edit.pictureControl.useRecorded': '파일에 기록된 픽처 컨트롤 사용',

  'edit.lens.stateUnknown': '보정 상태를 알 수 없어 자동 보정을 중지했습니다',
  'edit.lens.include': '내장',
  'edit.lens.profile': '프로파일',
  'edit.lens.vignette': '비네팅',
  'edit.lens.selectProfile': '프로파일 선택',
  'edit.lens.noProfiles': 'Lensfun 프로파일 없음',
  'edit.lens.noCorrection': '보정 없음',
  'edit.lens.includeDistortion': '내장(왜곡)',
  'edit.lens.includeVignette': '내장(비네팅)',
  'edit.lens.loading': 'Lensfun 불러오는 중…',
  'edit.lens.toggle': '렌즈 보정 설정 열기/닫기',

  'edit.option.default': '기본값',
  'edit.option.light': '약하게',
  'edit.option.medium': '보통',
  'edit.option.strong': '강하게',
  'edit.option.aggressive': '강하게',
  'edit.option.maximum': '최대',
};
