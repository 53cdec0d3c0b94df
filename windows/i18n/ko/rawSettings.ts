/*
 * Holds the Korean strings for the RAW development settings, with the engine choice first, then
 * LibRaw decoding, camera match and the Lensfun database. Help texts sit beside the labels they
 * explain and share their key stem, ending in 'Help' or '.help'. The strings are inert templates:
 * a slot such as {{error}} stays as written until the code that shows the message replaces it.
 * Checking against the English table's type happens at compile time, and neither import leaves
 * anything to load at run time.
 */
import type { rawSettings as english } from '../en/rawSettings.ts';
import type { Translation } from '../messageTypes.ts';

/**
 * The engine texts together describe one routing rule. A Nikon NEF or NRW opens with the preferred
 * engine, a DNG goes to the Adobe DNG SDK or to LibRaw if that is not installed, and other formats
 * go to LibRaw. A high-efficiency NEF is the exception, since LibRaw cannot decode it, so a
 * routing change touches several strings at once. {{engine}} takes a single name and {{engines}} a
 * list. The noun 엔진 after {{engine}} keeps the particle 으로 correct, whereas a particle attached
 * directly to the name would vary with its final sound.
 */
export const rawSettings: Translation<typeof english> = {
  'app.raw.enable': 'RAW 현상 사용',
  'app.raw.preferredEngine': '기본 RAW 엔진',
  'app.raw.preferredEngineHelp':
    'Nikon RAW(NEF / NRW)에 사용할 기본 엔진을 선택합니다. DNG와 다른 제조사의 RAW는 각 형식에 맞는 방식으로 현상합니다.',
  'app.raw.enable.offHelp': '끔: 모든 파일을 썸네일 미리보기로 가볍게 엽니다.',
  'app.raw.enable.onHelp': '켬: RAW 파일을 현상하여 엽니다.',
  'app.raw.engine.nikon': 'Nikon RAW SDK — Nikon 색상 / HE RAW',
  'app.raw.engine.apple': 'Apple RAW — RAW9 우선 / Apple NR',
  'app.raw.engine.libraw': 'LibRaw — 범용 / 분석',
  'app.raw.engine.nikonHelp':
    'Nikon 색상, 픽처 컨트롤, 고효율 RAW를 우선적으로 지원합니다. Nikon 고유의 느낌을 살리고 싶을 때 가장 적합합니다.',
  'app.raw.engine.appleHelp':
    'macOS 기본 RAW 현상을 사용합니다. RAW9 방식을 먼저 사용하고, 지원되지 않으면 자동으로 다른 방식으로 전환합니다. Nikon 픽처 컨트롤의 느낌은 유지되지 않습니다.',
  'app.raw.engine.librawHelp':
    '범용 16비트 RAW 현상입니다. 디모자이크, FBDD, 하이라이트를 세밀하게 조정하거나 여러 브랜드의 카메라를 같은 방식으로 현상할 때 적합합니다.',
  'app.raw.engine.heWarning':
    '고효율 RAW(HE / HE*) NEF 파일은 LibRaw에서 지원되지 않습니다. Nikon RAW SDK를 사용해 주세요.',
  'app.raw.engine.startsWith': 'Nikon RAW(NEF / NRW)는 {{engine}} 엔진으로 엽니다.',
  'app.raw.engine.routes':
    'DNG 파일(Leica / GR III / iPhone ProRAW 등)은 Adobe DNG SDK(설치되지 않은 경우 LibRaw)로, 그 밖의 RAW 파일(ARW / RAF / CR3 / LibRaw 모드의 NEF 등)은 LibRaw로 현상합니다.',
  'app.raw.engine.switchHelp':
    '편집 모드에서 엔진 이름을 더블 클릭하면 {{engines}} 중에서 선택할 수 있습니다.',
  'app.raw.libraw.title': 'LibRaw 현상 옵션',
  'app.raw.libraw.help':
    'LibRaw 디코딩 설정입니다. 변경하면 메모리에 있는 RAW16 캐시를 지우고, 다음에 파일을 열 때 다시 디코딩합니다.',
  'app.raw.libraw.bayer': '베이어 디모자이크 방식',
  'app.raw.libraw.bayerHelp':
    '대부분의 사진은 AHD로 충분합니다. 풍경의 세부 묘사를 살리려면 DHT, 인물 사진의 위색을 줄이려면 AAHD를 사용해 보세요.',
  'app.raw.libraw.xtrans': 'X-Trans 디모자이크(Markesteijn)',
  'app.raw.libraw.xtransHelp':
    'Fujifilm X-Trans 카메라에 사용합니다. 1-pass는 필름 스트립에서 사진을 빠르게 넘겨 볼 때 적합합니다.',
  'app.raw.libraw.fbdd': 'FBDD 노이즈 감소(디모자이크 전)',
  'app.raw.libraw.fbddHelp':
    '디모자이크 전에 센서의 원본 값에서 노이즈를 줄입니다. 고감도 사진에 효과적이며, 편집 모드의 휘도 NR / 색상 NR 슬라이더와 함께 사용할 수 있습니다.',
  'app.raw.libraw.highlight': '하이라이트 복구',
  'app.raw.libraw.highlightHelp':
    '클리핑된 하이라이트를 처리하는 방식입니다. Rebuild 값이 클수록 주변 정보로 더 많이 복구하지만 색이 달라질 수 있습니다.',
  'app.raw.libraw.bayer.ahd': 'AHD — 적응형(권장, 빠름)',
  'app.raw.libraw.bayer.aahd': 'AAHD — 안티앨리어싱 AHD(고화질, 느림)',
  'app.raw.libraw.bayer.dcb': 'DCB — 윤곽 강조(반복 처리)',
  'app.raw.libraw.bayer.dht': 'DHT — 고정밀(세부 묘사 최고, 가장 느림)',
  'app.raw.libraw.xtrans.three': '3-pass — 고화질(권장)',
  'app.raw.libraw.xtrans.one': '1-pass — 약 1.7배 빠름, 위색 약간 증가',
  'app.raw.libraw.fbdd.off': '끔(기본값)',
  'app.raw.libraw.fbdd.light': 'Light — 약하게',
  'app.raw.libraw.fbdd.full': 'Full — 강하게',
  'app.raw.libraw.highlight.clip': 'Clip — 클리핑 유지(기본값)',
  'app.raw.libraw.highlight.blend': 'Blend — 부드럽게 혼합',
  'app.raw.libraw.highlight.rebuild3': 'Rebuild 3 — 약하게 복구',
  'app.raw.libraw.highlight.rebuild5': 'Rebuild 5 — 보통으로 복구',
  'app.raw.libraw.highlight.rebuild7': 'Rebuild 7 — 강하게 복구',
  'app.raw.libraw.highlight.rebuild9': 'Rebuild 9 — 최대로 복구',
  'app.raw.cameraMatch.title': '카메라 매칭(Apple RAW / LibRaw / DNG)',
  'app.raw.cameraMatch.help':
    'RAW16이 내장 미리보기와 비슷한 모습에서 시작하도록 색상과 톤을 살짝 맞춥니다. 끄면 RAW 엔진의 중립적인 톤으로 표시됩니다.',
  'app.raw.cameraMatch.amount': '카메라 매칭 강도',
  'app.raw.lensfun.title': '렌즈 보정 데이터베이스',
  'app.raw.lensfun.help': 'Kivo에 포함된 Lensfun DB를 사용합니다. 새 DB를 가져와 대신 사용할 수도 있습니다.',
  'app.raw.lensfun.source': '사용 중인 DB',
  'app.raw.lensfun.updated': '업데이트 날짜',
  'app.raw.lensfun.path': 'DB 경로',
  'app.raw.lensfun.imported': '새 렌즈 보정 DB를 가져왔습니다.',
  'app.raw.lensfun.importFailed': '렌즈 보정 DB를 가져오지 못했습니다.\n{{error}}',
  'app.raw.lensfun.import': '새 DB 가져오기',
  'app.raw.lensfun.resetConfirm': '기본 렌즈 보정 DB로 되돌리시겠습니까?',
  'app.raw.lensfun.reset': '기본 DB 사용',
  'app.raw.lensfun.importHelp':
    '다운로드한 Lensfun DB 폴더를 선택해 주세요. Kivo 데이터로 복사한 후 기본 DB보다 우선하여 사용합니다.',
  'app.raw.lensfun.source.user': '가져온 DB',
  'app.raw.lensfun.source.bundled': '기본 DB',
  'app.raw.lensfun.source.missing': '없음',
};
