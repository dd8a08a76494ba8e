/** Provinces with their cities, and the districts of each city. */
const tree: Record<string, Record<string, string[]>> = {
  北京市: { 市辖区: ['东城区', '西城区', '朝阳区', '海淀区'] },
  上海市: { 市辖区: ['黄浦区', '徐汇区', '静安区', '浦东新区'] },
  浙江省: {
    杭州市: ['上城区', '西湖区', '滨江区', '余杭区'],
    宁波市: ['海曙区', '鄞州区'],
  },
  广东省: {
    广州市: ['越秀区', '天河区', '番禺区'],
    深圳市: ['福田区', '南山区', '宝安区'],
  },
  四川省: { 成都市: ['锦江区', '武侯区', '成华区'], 绵阳市: ['涪城区', '游仙区'] },
  湖北省: { 武汉市: ['江岸区', '武昌区', '洪山区'] },
}

interface Region {
  id: number
  pid: number
  name: string
  /** 1 province, 2 city, 3 district. */
  level: number
}

/** A region's number begins with that of its parent. */
const regions: Region[] = Object.entries(tree).flatMap(([province, cities], place) => {
  const provinceId = place + 11
  return [
    { id: provinceId, pid: 0, name: province, level: 1 },
    ...Object.entries(cities).flatMap(([city, districts], cityPlace) => {
      const cityId = provinceId * 100 + cityPlace + 1
      return [
        { id: cityId, pid: provinceId, name: city, level: 2 },
        ...districts.map((name, districtPlace) => ({
          id: cityId * 100 + districtPlace + 1,
          pid: cityId,
          name,
          level: 3,
        })),
      ]
    }),
  ]
})

export const regionsBelow = (parent: number) => regions.filter(({ pid }) => pid === parent)
