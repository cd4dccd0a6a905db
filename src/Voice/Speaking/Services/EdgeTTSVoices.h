#pragma once

#include <QStringView>

/// The service's own list of its voices, each without the "Neural" that ends its identifier.
namespace EdgeTTSVoices {

// clang-format off
inline constexpr QStringView female =
    u"af-ZA-Adri am-ET-Mekdes ar-AE-Fatima ar-BH-Laila ar-DZ-Amina ar-EG-Salma ar-IQ-Rana ar-JO-Sana ar-KW-Noura "
    u"ar-LB-Layla ar-LY-Iman ar-MA-Mouna ar-OM-Aysha ar-QA-Amal ar-SA-Zariyah ar-SY-Amany ar-TN-Reem ar-YE-Maryam "
    u"az-AZ-Banu bg-BG-Kalina bn-BD-Nabanita bn-IN-Tanishaa bs-BA-Vesna ca-ES-Joana cs-CZ-Vlasta cy-GB-Nia "
    u"da-DK-Christel de-AT-Ingrid de-CH-Leni de-DE-Amala de-DE-Katja de-DE-SeraphinaMultilingual el-GR-Athina "
    u"en-AU-Natasha en-CA-Clara en-GB-Libby en-GB-Maisie en-GB-Sonia en-HK-Yan en-IE-Emily en-IN-NeerjaExpressive "
    u"en-IN-Neerja en-KE-Asilia en-NG-Ezinne en-NZ-Molly en-PH-Rosa en-SG-Luna en-TZ-Imani en-US-Ana en-US-Aria "
    u"en-US-AvaMultilingual en-US-Ava en-US-EmmaMultilingual en-US-Emma en-US-Jenny en-US-Michelle en-ZA-Leah "
    u"es-AR-Elena es-BO-Sofia es-CL-Catalina es-CO-Salome es-CR-Maria es-CU-Belkys es-DO-Ramona es-EC-Andrea "
    u"es-ES-Elvira es-ES-Ximena es-GQ-Teresa es-GT-Marta es-HN-Karla es-MX-Dalia es-NI-Yolanda es-PA-Margarita "
    u"es-PE-Camila es-PR-Karina es-PY-Tania es-SV-Lorena es-US-Paloma es-UY-Valentina es-VE-Paola et-EE-Anu "
    u"fa-IR-Dilara fi-FI-Noora fil-PH-Blessica fr-BE-Charline fr-CA-Sylvie fr-CH-Ariane fr-FR-Denise fr-FR-Eloise "
    u"fr-FR-VivienneMultilingual ga-IE-Orla gl-ES-Sabela gu-IN-Dhwani he-IL-Hila hi-IN-Swara hr-HR-Gabrijela "
    u"hu-HU-Noemi id-ID-Gadis is-IS-Gudrun it-IT-Elsa it-IT-Isabella iu-Cans-CA-Siqiniq iu-Latn-CA-Siqiniq "
    u"ja-JP-Nanami jv-ID-Siti ka-GE-Eka kk-KZ-Aigul km-KH-Sreymom kn-IN-Sapna ko-KR-SunHi lo-LA-Keomany lt-LT-Ona "
    u"lv-LV-Everita mk-MK-Marija ml-IN-Sobhana mn-MN-Yesui mr-IN-Aarohi ms-MY-Yasmin mt-MT-Grace my-MM-Nilar "
    u"nb-NO-Pernille ne-NP-Hemkala nl-BE-Dena nl-NL-Colette nl-NL-Fenna pl-PL-Zofia ps-AF-Latifa pt-BR-Francisca "
    u"pt-BR-ThalitaMultilingual pt-PT-Raquel ro-RO-Alina ru-RU-Svetlana si-LK-Thilini sk-SK-Viktoria sl-SI-Petra "
    u"so-SO-Ubax sq-AL-Anila sr-RS-Sophie su-ID-Tuti sv-SE-Sofie sw-KE-Zuri sw-TZ-Rehema ta-IN-Pallavi ta-LK-Saranya "
    u"ta-MY-Kani ta-SG-Venba te-IN-Shruti th-TH-Premwadee tr-TR-Emel uk-UA-Polina ur-IN-Gul ur-PK-Uzma uz-UZ-Madina "
    u"vi-VN-HoaiMy zh-CN-Xiaoxiao zh-CN-Xiaoyi zh-CN-liaoning-Xiaobei zh-CN-shaanxi-Xiaoni zh-HK-HiuGaai "
    u"zh-HK-HiuMaan zh-TW-HsiaoChen zh-TW-HsiaoYu zu-ZA-Thando ";

inline constexpr QStringView male =
    u"af-ZA-Willem am-ET-Ameha ar-AE-Hamdan ar-BH-Ali ar-DZ-Ismael ar-EG-Shakir ar-IQ-Bassel ar-JO-Taim ar-KW-Fahed "
    u"ar-LB-Rami ar-LY-Omar ar-MA-Jamal ar-OM-Abdullah ar-QA-Moaz ar-SA-Hamed ar-SY-Laith ar-TN-Hedi ar-YE-Saleh "
    u"az-AZ-Babek bg-BG-Borislav bn-BD-Pradeep bn-IN-Bashkar bs-BA-Goran ca-ES-Enric cs-CZ-Antonin cy-GB-Aled "
    u"da-DK-Jeppe de-AT-Jonas de-CH-Jan de-DE-Conrad de-DE-FlorianMultilingual de-DE-Killian el-GR-Nestoras "
    u"en-AU-WilliamMultilingual en-CA-Liam en-GB-Ryan en-GB-Thomas en-HK-Sam en-IE-Connor en-IN-Prabhat "
    u"en-KE-Chilemba en-NG-Abeo en-NZ-Mitchell en-PH-James en-SG-Wayne en-TZ-Elimu en-US-AndrewMultilingual "
    u"en-US-Andrew en-US-BrianMultilingual en-US-Brian en-US-Christopher en-US-Eric en-US-Guy en-US-Roger "
    u"en-US-Steffan en-ZA-Luke es-AR-Tomas es-BO-Marcelo es-CL-Lorenzo es-CO-Gonzalo es-CR-Juan es-CU-Manuel "
    u"es-DO-Emilio es-EC-Luis es-ES-Alvaro es-GQ-Javier es-GT-Andres es-HN-Carlos es-MX-Jorge es-NI-Federico "
    u"es-PA-Roberto es-PE-Alex es-PR-Victor es-PY-Mario es-SV-Rodrigo es-US-Alonso es-UY-Mateo es-VE-Sebastian "
    u"et-EE-Kert fa-IR-Farid fi-FI-Harri fil-PH-Angelo fr-BE-Gerard fr-CA-Antoine fr-CA-Jean fr-CA-Thierry "
    u"fr-CH-Fabrice fr-FR-Henri fr-FR-RemyMultilingual ga-IE-Colm gl-ES-Roi gu-IN-Niranjan he-IL-Avri hi-IN-Madhur "
    u"hr-HR-Srecko hu-HU-Tamas id-ID-Ardi is-IS-Gunnar it-IT-Diego it-IT-GiuseppeMultilingual iu-Cans-CA-Taqqiq "
    u"iu-Latn-CA-Taqqiq ja-JP-Keita jv-ID-Dimas ka-GE-Giorgi kk-KZ-Daulet km-KH-Piseth kn-IN-Gagan "
    u"ko-KR-HyunsuMultilingual ko-KR-InJoon lo-LA-Chanthavong lt-LT-Leonas lv-LV-Nils mk-MK-Aleksandar ml-IN-Midhun "
    u"mn-MN-Bataa mr-IN-Manohar ms-MY-Osman mt-MT-Joseph my-MM-Thiha nb-NO-Finn ne-NP-Sagar nl-BE-Arnaud "
    u"nl-NL-Maarten pl-PL-Marek ps-AF-GulNawaz pt-BR-Antonio pt-PT-Duarte ro-RO-Emil ru-RU-Dmitry si-LK-Sameera "
    u"sk-SK-Lukas sl-SI-Rok so-SO-Muuse sq-AL-Ilir sr-RS-Nicholas su-ID-Jajang sv-SE-Mattias sw-KE-Rafiki "
    u"sw-TZ-Daudi ta-IN-Valluvar ta-LK-Kumar ta-MY-Surya ta-SG-Anbu te-IN-Mohan th-TH-Niwat tr-TR-Ahmet uk-UA-Ostap "
    u"ur-IN-Salman ur-PK-Asad uz-UZ-Sardor vi-VN-NamMinh zh-CN-Yunjian zh-CN-Yunxi zh-CN-Yunxia zh-CN-Yunyang "
    u"zh-HK-WanLung zh-TW-YunJhe zu-ZA-Themba ";
// clang-format on

} // namespace EdgeTTSVoices
