console.log('platform')
