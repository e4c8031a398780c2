// The time zones that people choose from: the Windows zones, each with the IANA names that belong to it.
// The grouping follows Unicode CLDR's list of Windows zones (© Unicode, Inc., Unicode License v3).

const rows: [text: string, names: string][] = [
  ['(UTC-12:00) International Date Line West', 'Etc/GMT+12'],
  ['(UTC-11:00) Coordinated Universal Time-11', 'Etc/GMT+11 Pacific/Midway Pacific/Niue Pacific/Pago_Pago'],
  ['(UTC-10:00) Hawaii', 'Pacific/Honolulu Etc/GMT+10 Pacific/Rarotonga Pacific/Tahiti'],
  [
    '(UTC-09:00) Alaska',
    'America/Anchorage America/Juneau America/Metlakatla America/Nome America/Sitka America/Yakutat',
  ],
  ['(UTC-08:00) Baja California', 'America/Tijuana'],
  [
    '(UTC-08:00) Pacific Time (US & Canada)',
    // Dawson and Whitehorse have kept summer time all year since 2020. They stay listed because profiles hold them.
    'America/Los_Angeles America/Dawson America/Tijuana America/Vancouver America/Whitehorse PST8PDT',
  ],
  [
    '(UTC-07:00) Arizona',
    'America/Phoenix America/Creston America/Dawson_Creek America/Fort_Nelson America/Hermosillo Etc/GMT+7',
  ],
  ['(UTC-07:00) La Paz, Mazatlan', 'America/Mazatlan'],
  [
    '(UTC-07:00) Mountain Time (US & Canada)',
    'America/Denver America/Boise America/Cambridge_Bay America/Ciudad_Juarez America/Edmonton America/Inuvik',
  ],
  [
    '(UTC-06:00) Central America',
    `America/Guatemala America/Belize America/Costa_Rica America/El_Salvador America/Managua America/Tegucigalpa
    Etc/GMT+6 Pacific/Galapagos`,
  ],
  [
    '(UTC-06:00) Central Time (US & Canada)',
    `America/Chicago America/Indiana/Knox America/Indiana/Tell_City America/Matamoros America/Menominee
    America/North_Dakota/Beulah America/North_Dakota/Center America/North_Dakota/New_Salem America/Ojinaga
    America/Rankin_Inlet America/Resolute America/Winnipeg`,
  ],
  [
    '(UTC-06:00) Guadalajara, Mexico City, Monterrey',
    'America/Mexico_City America/Bahia_Banderas America/Chihuahua America/Merida America/Monterrey',
  ],
  ['(UTC-06:00) Saskatchewan', 'America/Regina America/Swift_Current'],
  [
    '(UTC-05:00) Bogota, Lima, Quito',
    `America/Bogota America/Atikokan America/Cancun America/Cayman America/Eirunepe America/Guayaquil
    America/Jamaica America/Lima America/Panama America/Rio_Branco Etc/GMT+5`,
  ],
  [
    '(UTC-05:00) Eastern Time (US & Canada)',
    `America/New_York America/Detroit America/Grand_Turk America/Indiana/Petersburg America/Indiana/Vincennes
    America/Indiana/Winamac America/Iqaluit America/Kentucky/Louisville America/Kentucky/Monticello
    America/Nassau America/Port-au-Prince America/Toronto`,
  ],
  ['(UTC-05:00) Indiana (East)', 'America/Indiana/Indianapolis America/Indiana/Marengo America/Indiana/Vevay'],
  ['(UTC-04:00) Caracas', 'America/Caracas'],
  ['(UTC-03:00) Asuncion', 'America/Asuncion'],
  [
    '(UTC-04:00) Atlantic Time (Canada)',
    'America/Halifax America/Glace_Bay America/Goose_Bay America/Moncton America/Thule Atlantic/Bermuda',
  ],
  ['(UTC-04:00) Cuiaba', 'America/Cuiaba America/Campo_Grande'],
  [
    '(UTC-04:00) Georgetown, La Paz, Manaus, San Juan',
    `America/La_Paz America/Anguilla America/Antigua America/Aruba America/Barbados America/Blanc-Sablon
    America/Boa_Vista America/Curacao America/Dominica America/Grenada America/Guadeloupe America/Guyana
    America/Kralendijk America/Lower_Princes America/Manaus America/Marigot America/Martinique America/Montserrat
    America/Port_of_Spain America/Porto_Velho America/Puerto_Rico America/Santo_Domingo America/St_Barthelemy
    America/St_Kitts America/St_Lucia America/St_Thomas America/St_Vincent America/Tortola Etc/GMT+4`,
  ],
  ['(UTC-04:00) Santiago', 'America/Santiago'],
  ['(UTC-03:30) Newfoundland', 'America/St_Johns'],
  ['(UTC-03:00) Brasilia', 'America/Sao_Paulo'],
  [
    '(UTC-03:00) Buenos Aires',
    `America/Argentina/Buenos_Aires America/Argentina/Catamarca America/Argentina/Cordoba America/Argentina/Jujuy
    America/Argentina/La_Rioja America/Argentina/Mendoza America/Argentina/Rio_Gallegos America/Argentina/Salta
    America/Argentina/San_Juan America/Argentina/San_Luis America/Argentina/Tucuman America/Argentina/Ushuaia`,
  ],
  [
    '(UTC-03:00) Cayenne, Fortaleza',
    `America/Cayenne America/Araguaina America/Belem America/Fortaleza America/Maceio America/Paramaribo
    America/Punta_Arenas America/Recife America/Santarem Antarctica/Palmer Antarctica/Rothera Atlantic/Stanley
    Etc/GMT+3`,
  ],
  ['(UTC-02:00) Greenland', 'America/Godthab'],
  ['(UTC-03:00) Montevideo', 'America/Montevideo'],
  ['(UTC-03:00) Salvador', 'America/Bahia'],
  ['(UTC-02:00) Coordinated Universal Time-02', 'America/Noronha Atlantic/South_Georgia Etc/GMT+2'],
  ['(UTC-02:00) Mid-Atlantic - Old', ''],
  ['(UTC-01:00) Azores', 'Atlantic/Azores America/Scoresbysund'],
  ['(UTC-01:00) Cape Verde Is.', 'Atlantic/Cape_Verde Etc/GMT+1'],
  ['(UTC+01:00) Casablanca', 'Africa/Casablanca Africa/El_Aaiun'],
  ['(UTC) Coordinated Universal Time', 'Etc/UTC Etc/GMT'],
  [
    '(UTC) Dublin, Edinburgh, Lisbon, London',
    `Atlantic/Canary Atlantic/Faroe Atlantic/Madeira Europe/Dublin Europe/Guernsey Europe/Isle_of_Man
    Europe/Jersey Europe/Lisbon Europe/London`,
  ],
  [
    '(UTC) Monrovia, Reykjavik',
    `Atlantic/Reykjavik Africa/Abidjan Africa/Accra Africa/Bamako Africa/Banjul Africa/Bissau Africa/Conakry
    Africa/Dakar Africa/Freetown Africa/Lome Africa/Monrovia Africa/Nouakchott Africa/Ouagadougou Africa/Sao_Tome
    America/Danmarkshavn Atlantic/St_Helena`,
  ],
  [
    '(UTC+01:00) Amsterdam, Berlin, Bern, Rome, Stockholm, Vienna',
    `Europe/Berlin Arctic/Longyearbyen Europe/Amsterdam Europe/Andorra Europe/Busingen Europe/Gibraltar
    Europe/Luxembourg Europe/Malta Europe/Monaco Europe/Oslo Europe/Rome Europe/San_Marino Europe/Stockholm
    Europe/Vaduz Europe/Vatican Europe/Vienna Europe/Zurich`,
  ],
  [
    '(UTC+01:00) Belgrade, Bratislava, Budapest, Ljubljana, Prague',
    `Europe/Budapest Europe/Belgrade Europe/Bratislava Europe/Ljubljana Europe/Podgorica Europe/Prague
    Europe/Tirane`,
  ],
  [
    '(UTC+01:00) Brussels, Copenhagen, Madrid, Paris',
    'Europe/Paris Africa/Ceuta Europe/Brussels Europe/Copenhagen Europe/Madrid',
  ],
  ['(UTC+01:00) Sarajevo, Skopje, Warsaw, Zagreb', 'Europe/Warsaw Europe/Sarajevo Europe/Skopje Europe/Zagreb'],
  [
    '(UTC+01:00) West Central Africa',
    `Africa/Lagos Africa/Algiers Africa/Bangui Africa/Brazzaville Africa/Douala Africa/Kinshasa Africa/Libreville
    Africa/Luanda Africa/Malabo Africa/Ndjamena Africa/Niamey Africa/Porto-Novo Africa/Tunis Etc/GMT-1`,
  ],
  ['(UTC+02:00) Windhoek', 'Africa/Windhoek'],
  ['(UTC+02:00) Athens, Bucharest', 'Asia/Nicosia Europe/Athens Europe/Bucharest Europe/Chisinau'],
  ['(UTC+02:00) Beirut', 'Asia/Beirut'],
  ['(UTC+02:00) Cairo', 'Africa/Cairo'],
  ['(UTC+03:00) Damascus', 'Asia/Damascus'],
  [
    '(UTC+02:00) E. Europe',
    `Asia/Nicosia Europe/Athens Europe/Bucharest Europe/Chisinau Europe/Helsinki Europe/Kiev Europe/Mariehamn
    Europe/Riga Europe/Sofia Europe/Tallinn Europe/Vilnius Europe/Uzhgorod Europe/Zaporozhye Asia/Famagusta`,
  ],
  [
    '(UTC+02:00) Harare, Pretoria',
    `Africa/Johannesburg Africa/Blantyre Africa/Bujumbura Africa/Gaborone Africa/Harare Africa/Juba
    Africa/Khartoum Africa/Kigali Africa/Lubumbashi Africa/Lusaka Africa/Maputo Africa/Maseru Africa/Mbabane
    Etc/GMT-2`,
  ],
  [
    '(UTC+02:00) Helsinki, Kyiv, Riga, Sofia, Tallinn, Vilnius',
    `Europe/Helsinki Europe/Kiev Europe/Mariehamn Europe/Riga Europe/Sofia Europe/Tallinn Europe/Vilnius
    Europe/Uzhgorod Europe/Zaporozhye`,
  ],
  ['(UTC+03:00) Istanbul', 'Europe/Istanbul'],
  ['(UTC+02:00) Jerusalem', 'Asia/Jerusalem'],
  ['(UTC+02:00) Tripoli', 'Africa/Tripoli'],
  ['(UTC+03:00) Amman', 'Asia/Amman'],
  ['(UTC+03:00) Baghdad', 'Asia/Baghdad'],
  ['(UTC+02:00) Kaliningrad', 'Europe/Kaliningrad'],
  ['(UTC+03:00) Kuwait, Riyadh', 'Asia/Riyadh Asia/Aden Asia/Bahrain Asia/Kuwait Asia/Qatar'],
  [
    '(UTC+03:00) Nairobi',
    `Africa/Nairobi Africa/Addis_Ababa Africa/Asmara Africa/Dar_es_Salaam Africa/Djibouti Africa/Kampala
    Africa/Mogadishu Antarctica/Syowa Etc/GMT-3 Indian/Antananarivo Indian/Comoro Indian/Mayotte`,
  ],
  [
    '(UTC+03:00) Moscow, St. Petersburg, Volgograd, Minsk',
    'Europe/Moscow Europe/Kirov Europe/Minsk Europe/Simferopol Europe/Volgograd',
  ],
  ['(UTC+04:00) Samara, Ulyanovsk, Saratov', 'Europe/Samara Europe/Astrakhan Europe/Saratov Europe/Ulyanovsk'],
  ['(UTC+03:30) Tehran', 'Asia/Tehran'],
  ['(UTC+04:00) Abu Dhabi, Muscat', 'Asia/Dubai Asia/Muscat Etc/GMT-4'],
  ['(UTC+04:00) Baku', 'Asia/Baku'],
  ['(UTC+04:00) Port Louis', 'Indian/Mauritius Indian/Mahe Indian/Reunion'],
  ['(UTC+04:00) Tbilisi', 'Asia/Tbilisi'],
  ['(UTC+04:00) Yerevan', 'Asia/Yerevan'],
  ['(UTC+04:30) Kabul', 'Asia/Kabul'],
  [
    '(UTC+05:00) Ashgabat, Astana, Tashkent',
    `Asia/Tashkent Antarctica/Mawson Asia/Almaty Asia/Aqtau Asia/Aqtobe Asia/Ashgabat Asia/Atyrau Asia/Dushanbe
    Asia/Oral Asia/Qostanay Asia/Samarkand Etc/GMT-5 Indian/Kerguelen Indian/Maldives`,
  ],
  ['(UTC+05:00) Islamabad, Karachi', 'Asia/Karachi'],
  ['(UTC+05:30) Chennai, Kolkata, Mumbai, New Delhi', 'Asia/Kolkata'],
  ['(UTC+05:30) Sri Jayawardenepura', 'Asia/Colombo'],
  ['(UTC+05:45) Kathmandu', 'Asia/Kathmandu'],
  ['(UTC+06:00) Bishkek', 'Asia/Bishkek Antarctica/Vostok Asia/Omsk Asia/Urumqi Etc/GMT-6 Indian/Chagos'],
  ['(UTC+06:00) Dhaka', 'Asia/Dhaka Asia/Thimphu'],
  ['(UTC+05:00) Ekaterinburg', 'Asia/Yekaterinburg'],
  ['(UTC+06:30) Yangon (Rangoon)', 'Asia/Yangon Indian/Cocos'],
  [
    '(UTC+07:00) Bangkok, Hanoi, Jakarta',
    `Asia/Bangkok Antarctica/Davis Asia/Ho_Chi_Minh Asia/Jakarta Asia/Phnom_Penh Asia/Pontianak Asia/Vientiane
    Etc/GMT-7 Indian/Christmas`,
  ],
  ['(UTC+07:00) Novosibirsk', 'Asia/Novosibirsk Asia/Barnaul Asia/Tomsk'],
  ['(UTC+08:00) Beijing, Chongqing, Hong Kong', 'Asia/Shanghai Asia/Hong_Kong Asia/Macau'],
  ['(UTC+07:00) Krasnoyarsk', 'Asia/Krasnoyarsk Asia/Novokuznetsk'],
  [
    '(UTC+08:00) Kuala Lumpur, Singapore',
    'Asia/Singapore Asia/Brunei Asia/Kuala_Lumpur Asia/Kuching Asia/Makassar Asia/Manila Etc/GMT-8',
  ],
  ['(UTC+08:00) Perth', 'Australia/Perth'],
  ['(UTC+08:00) Taipei', 'Asia/Taipei'],
  ['(UTC+08:00) Ulaanbaatar', 'Asia/Ulaanbaatar'],
  ['(UTC+08:00) Irkutsk', 'Asia/Irkutsk'],
  ['(UTC+09:00) Osaka, Sapporo, Tokyo', 'Asia/Tokyo Asia/Dili Asia/Jayapura Etc/GMT-9 Pacific/Palau'],
  ['(UTC+09:00) Seoul', 'Asia/Seoul Asia/Pyongyang'],
  ['(UTC+09:30) Adelaide', 'Australia/Adelaide Australia/Broken_Hill'],
  ['(UTC+09:30) Darwin', 'Australia/Darwin'],
  ['(UTC+10:00) Brisbane', 'Australia/Brisbane Australia/Lindeman'],
  ['(UTC+10:00) Canberra, Melbourne, Sydney', 'Australia/Sydney Australia/Melbourne'],
  [
    '(UTC+10:00) Guam, Port Moresby',
    'Pacific/Port_Moresby Antarctica/DumontDUrville Etc/GMT-10 Pacific/Chuuk Pacific/Guam Pacific/Saipan',
  ],
  ['(UTC+10:00) Hobart', 'Australia/Hobart Antarctica/Macquarie'],
  ['(UTC+09:00) Yakutsk', 'Asia/Yakutsk Asia/Chita Asia/Khandyga'],
  [
    '(UTC+11:00) Solomon Is., New Caledonia',
    `Pacific/Guadalcanal Antarctica/Casey Asia/Sakhalin Etc/GMT-11 Pacific/Bougainville Pacific/Efate
    Pacific/Kosrae Pacific/Noumea Pacific/Pohnpei`,
  ],
  ['(UTC+10:00) Vladivostok', 'Asia/Vladivostok Asia/Ust-Nera'],
  ['(UTC+12:00) Auckland, Wellington', 'Pacific/Auckland Antarctica/McMurdo'],
  [
    '(UTC+12:00) Coordinated Universal Time+12',
    `Etc/GMT-12 Pacific/Funafuti Pacific/Kwajalein Pacific/Majuro Pacific/Nauru Pacific/Tarawa Pacific/Wake
    Pacific/Wallis`,
  ],
  ['(UTC+12:00) Fiji', 'Pacific/Fiji'],
  ['(UTC+12:00) Magadan', 'Asia/Anadyr Asia/Kamchatka Asia/Magadan Asia/Srednekolymsk'],
  ['(UTC+12:00) Petropavlovsk-Kamchatsky - Old', 'Asia/Kamchatka'],
  ["(UTC+13:00) Nuku'alofa", 'Pacific/Tongatapu'],
  ['(UTC+13:00) Samoa', 'Pacific/Apia'],
]

export interface TimeZoneEntry {
  text: string
  /** A name can stand in several rows. Choosing a row stores its first name. */
  utc: readonly string[]
}

export const timeZones: readonly TimeZoneEntry[] = rows.map(([text, names]) => ({
  text,
  utc: names.match(/\S+/g) ?? [],
}))
